// What the last game has brought, beside an ad of the hall's own. A touch on the picture follows the ad.
#include "engine/ui/ImageView.h"
#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "session/UserManager.h"
#include "wire/ad2.h"

// Shows the result of the last game with one ad beside it, which comes as JSON in the owner's user
// text. The score is drawn first and does not depend on the ad, so an empty text still leaves the
// result on the screen. An ad sets the description, loads its picture in one of two ways according
// to its kind, and ties a touch on the picture to its command.
class GameAdController : public qel::QELController {
public:
    void onEnter() override;
    void onShowAd(const rapidjson::Document& ad);

    QEL_COMPONENT(GameAdController)

private:
    void showScore();
    void downloadPicture(const std::string& address);
    void placePicture(const std::string& file);
};

namespace {

constexpr engine::Size PictureSize{540, 540};
constexpr float HighestPicture = 600;
constexpr int Downloaded = 2; // kind of an ad whose picture keeps its proportions

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

} // namespace

void GameAdController::onEnter() {
    QELController::onEnter();
    showScore();
    if (auto* picture = reader->find("img")) picture->scaleToSize(PictureSize);
    if (const std::string text = owner()->userText(); !text.empty()) onShowAd(JsonUtil::getDocument(text));
}

void GameAdController::showScore() {
    const int score = UserManager::getInstance()->getIntegerForKey("game_win_score", 1000);
    reader->setNodeVisiable("winNode", score >= 0);
    reader->setNodeVisiable("lostNode", score < 0);
    // Zero counts as won but gets no plus: 25 reads "+25", 0 reads "0", and -25 has its minus from
    // to_string.
    reader->setLabelString("score", (score >= 1 ? "+" : "") + std::to_string(score));
}

void GameAdController::onShowAd(const rapidjson::Document& ad) {
    const std::string picture = JsonUtil::getString(ad, ad2::Picture);
    reader->setLabelString("desc", JsonUtil::getString(ad, ad2::Text));
    if (JsonUtil::getInt(ad, ad2::Kind) == Downloaded)
        downloadPicture(picture);
    else
        reader->setImageViewURL("img", picture, PictureSize, this);
    const int id = JsonUtil::getInt(ad, ad2::Number);
    const std::string command = JsonUtil::getString(ad, ad2::Message);
    // Holds copies, since the document that onEnter passes is a temporary and is gone by the time
    // of a touch.
    reader->addClickEventListener("img", [id, command] {
        if (id < 1 || command.empty()) return;
        bus()->invoke(command, fn::Source::Server);
        bus()->invoke("reportAd", std::to_string(id));
    });
    bus()->invoke("gamead", std::string("ready")); // has the next one loaded
}

void GameAdController::downloadPicture(const std::string& address) {
    qel::QELDirector::getInstance()->downloadFile(
        address, [this](const std::string& file) { placePicture(file); }, this);
}

void GameAdController::placePicture(const std::string& file) {
    auto* picture = reader->find<engine::ImageView>("img");
    if (!picture) return;
    // onEnter has scaled the node for the fixed square, and a picture that is low enough gets no
    // new scale below, so the old one must go first.
    picture->setScale(1);
    picture->setPicture(file);
    const engine::Size size = picture->contentSize();
    // A picture 1200 high is scaled by 600 / 1200 = 0.5; one of 600 or less stays at scale 1.
    if (size.height > HighestPicture) picture->setScale(HighestPicture / size.height);
    if (auto* close = reader->find("close"))
        close->setPosition(picture->position() + engine::Vec2(size.width / 2 - 80, size.height / 2 - 20));
    picture->setVisible(true);
}
