#include "social/panels/ChatPanel.h"

#include "engine/draw/Sprite.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "social/chat/Correspondence.h"
#include "ui/CellPairs.h"
#include "ui/Load.h"
#include "ui/NumInputController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/message2.h"
#include "wire/user2.h"

#include <algorithm>

using qel::StringUtil;
using ui::text;

void ChatPanel::onEnter() {
    SocialBaseController::onEnter();
    const auto* given = owner()->userData<std::shared_ptr<ChatSession>>();
    session = given && *given ? *given : std::make_shared<ChatSession>();
    if (const auto* tip = reader->find<engine::Label>("tip")) tipFormat_ = tip->text();
    listView = reader->find<engine::ListView>("listView");
    if (listView) {
        listView->setScrollBarEnabled(false);
        listView->setDirection(engine::ScrollView::Direction::Horizontal);
        listView->setGravity(engine::ListView::Gravity::CenterVertical);
        refreshListView();
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatBg"), {}, true);
}

void ChatPanel::setTip(const std::string& text) {
    constexpr std::size_t longest = 99; // bytes
    reader->setLabelString("tip", std::string(ui::firstBytes(text, longest)));
}

bool ChatPanel::isForMany() const {
    using namespace message2;
    return std::ranges::count(std::initializer_list<std::string>{chat::OfRoom, "cm", chat::OfMatch, chat::OfGroup},
                              session->type) > 0;
}

// --- What there is to choose from

engine::Node* ChatPanel::createCell(const char* layout, const Fill& fill, std::function<void()> onTap) {
    auto* cell = qel::QELReader::create();
    auto* root = cell->read(layout);
    if (!root) return engine::Node::create();
    fill(cell);
    if (auto* button = cell->addClickEventListener("btn", std::move(onTap))) button->setOpacity(0);
    return root;
}

void ChatPanel::showCells(const std::vector<engine::Node*>& cells, float columnWidth) {
    constexpr std::size_t enoughForOneRow = 3;
    const std::size_t rows = cells.size() <= enoughForOneRow ? 1 : 2;
    fitBoard(columnWidth * float((cells.size() + rows - 1) / rows), rows);
    if (listView) ui::showInPairs(listView.get(), cells, columnWidth, rows);
}

// It covers no more of the chat than it needs, and is never narrower than its heading.
void ChatPanel::fitBoard(float width, std::size_t rows) {
    constexpr float Margin = 50; // beside the cells, which leave 20 on their left
    auto* board = reader->find<engine::NineSliceSprite>("chatBg");
    const auto* heading = reader->find("heading");
    if (!listView || !board || !heading) return;
    if (widest_ == 0) {
        widest_ = board->contentSize().width;
        highest_ = board->contentSize().height;
    }
    constexpr float RowHeight = 130;
    const float height = highest_ - (rows == 1 ? RowHeight : 0);
    const float growth = height - board->contentSize().height;
    for (const auto& part : owner()->children()) // the heading hangs from the upper edge
        if (part != board) part->setPositionY(part->position().y + growth);
    const float needed = std::max(width + 20 + Margin, heading->contentSize().width);
    board->setPreferredSize({std::min(needed, widest_), height});
    const float view = std::min(width, widest_ - Margin);
    listView->setContentSize({view, listView->contentSize().height + growth});
    listView->setPositionX((board->contentSize().width - view - (needed < widest_ ? 20 : 0)) / 2);
    qel::QELDirector::getInstance()->enableDialogMode(board, {}, true);
}

void ChatPanel::loadCells(const std::string& url, float columnWidth,
                          std::function<std::vector<engine::Node*>(std::span<const rapidjson::Value>)> create) {
    fitBoard(2 * columnWidth, 1); // as most players will find it
    const auto show = [this, columnWidth, create = std::move(create)](const rapidjson::Document& reply) {
        showCells(reply.IsArray() ? create(JsonUtil::getArray(reply)) : std::vector<engine::Node*>(), columnWidth);
    };
    ui::load(listView.get(), {.url = url, .onAnswered = show, .owner = this});
}

void ChatPanel::openShop(const char* layout) {
    engine::Node* shop = qel::QELDirector::getInstance()->openWindow(layout);
    if (!shop) return;
    shop->setOnExitCallback([this, panel = engine::Weak(owner())] {
        if (panel && panel->isRunning()) refreshListView();
    });
}

void ChatPanel::choose(const char* title, int most, std::function<void(const Choice&)> onChosen) {
    const auto answer = [panel = engine::Weak(owner()), onChosen = std::move(onChosen)](const std::string& choice) {
        const std::vector<std::string> words = StringUtil::splitString(choice, " ");
        if (words.size() < 3 || !panel || !panel->isRunning()) return;
        onChosen({StringUtil::stringToInt(words[0]), words[1] == "1", StringUtil::stringToInt(words[2])});
    };
    NumInputController::showSelectNum(nullptr, text(title) + ":" + std::to_string(most), answer);
}

// --- What goes into the chat

void ChatPanel::give(const char* kind, const std::string& what, int portions, const char* content) {
    qel::QELDirector::Params gift{{user2::Action, kind}, {user2::Gift, what}, {user2::Chat, session->key}};
    if (isForMany())
        gift[user2::Portions] = std::to_string(portions);
    else
        gift[user2::Receiver] = std::to_string(session->id);
    const auto close = [this, panel = engine::Weak(owner())](bool isTaken) {
        if (isTaken && panel && panel->isRunning()) leave();
    };
    Correspondence::ofThePlayer()->give(*session, std::move(gift), text(content), close);
}

void ChatPanel::send(const std::string& content, const std::string& action) {
    const auto message = ChatMessage::make(ChatMessage::Kind::Text, content);
    message->sendText = content;
    message->action = action;
    finish(message);
}
