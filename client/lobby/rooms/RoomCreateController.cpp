/*
 * Builds the form for a new room from what the hall sends: first the games, then the questions of
 * the chosen one. The path runs from loadRoomTypes through showTypes, loadRoomFields and
 * showFields to create, which asks the player to confirm, and on to postCreateRoom. questions_
 * holds each field with its answers and the marks that show them; tapOption changes both, and
 * create reads the answers from there. areGamesKnown_ and areFieldsMissing_ keep create from
 * acting before the replies are in.
 */
#include "lobby/rooms/RoomCreateController.h"

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/GameTitle.h"
#include "lobby/rooms/Rooms.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "ui/ConfirmController.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"

#include <algorithm>
#include <cmath>
#include <utility>

using qel::StringUtil;

namespace {

constexpr float OpeningDelay = 0.4f; // the form has come to rest by then
constexpr float TitleScale = 0.58f;

// Where things stand on "contentNode", whose upper edge is that of the view.
constexpr float LineHeight = 65;
constexpr float NameSize = 32;
const engine::Vec2 NamePlace{98, 423};
const engine::Vec2 MarkPlace{113, 415};
const engine::Vec2 OptionPlace{138, 388};
constexpr float OptionsWidth = 740;
constexpr float OptionGap = 70;
constexpr float MarkWidth = 55;
constexpr float NoteWidth = 690;
constexpr float NoteSize = 26;
constexpr engine::Color3 NameColor{112, 65, 47};
constexpr engine::Color3 MarkColor{214, 188, 150}; // faint: the names seem to end at one line
constexpr engine::Color3 NoteColor{138, 109, 79};

constexpr float ScrolledAway = 5; // a finger that has moved the form so far has not tapped

const char* markOf(RoomField::Kind kind, bool isChosen) {
    if (kind == RoomField::Kind::Checkbox)
        return isChosen ? "icon_cr_checkbox_much_s.png" : "icon_cr_checkbox_much.png";
    return isChosen ? "icon_cr_checkbox_one_s.png" : "icon_cr_checkbox_one.png";
}

// False, when the hall refuses: it says why.
bool isGranted(const rapidjson::Document& reply) {
    // The message of a refusal is run through FunctionFactory as coming from the server, so
    // callers need not tell the player again.
    const bool isGranted = JsonUtil::getInt(reply, game2::Code) == 0;
    if (!isGranted)
        fn::FunctionFactory::getInstance()->invoke(JsonUtil::getString(reply, game2::Message), fn::Source::Server);
    return isGranted;
}

void addCaption(engine::Node* parent, const std::string& text, engine::Vec2 place, engine::Color3 color = NameColor) {
    auto* label = engine::Label::create(text, qel::QELReader::getFontName(), NameSize, {},
                                        engine::HorizontalAlign::Right, engine::VerticalAlign::Top);
    label->setAnchorPoint({1, 0.5f});
    label->setPosition(place);
    label->setColor(color);
    parent->addChild(label);
}

} // namespace

void RoomCreateController::showCreateRoom(engine::Node* parent, std::string, const Created& onCreated) {
    engine::Node* form = qel::QELDirector::getInstance()->openWindow(parent, "layout/roomcreate.qel");
    if (auto* controller = qel::findController<RoomCreateController>(form)) controller->onCreated = onCreated;
}

void RoomCreateController::onEnter() {
    QELController::onEnter();
    // The user data may be missing or may hold a null zone; both leave NoType, and showTypes then
    // takes the first game.
    Zone* const* zone = owner()->userData<Zone*>();
    gameType = zone && *zone ? (*zone)->gameType : NoType;
    types_.open(this, "gameList", "layout/roomcreategame_item.qel");
    if (auto* games = reader->find<engine::ScrollView>("gameList")) games->setScrollBarEnabled(false);
    reader->setLabelString("descLabel", "");
    contentNode = reader->find("contentNode");
    scrollView = reader->find<engine::ScrollView>("scrollView");
    if (scrollView) {
        scrollView->setDirection(engine::ScrollView::Direction::Vertical);
        scrollView->setScrollBarEnabled(false);
    }
    owner()->scheduleOnce(
        "types", [this](float) { loadRoomTypes(); }, OpeningDelay);
    reader->addClickEventListener("create", [this] { create(); });
}

// --- The games

void RoomCreateController::loadRoomTypes() {
    types_.load(
        "/rest/game2/room_types", {},
        [this](const rapidjson::Document& reply) {
            if (isGranted(reply)) showTypes(reply);
        },
        {}, true);
}

void RoomCreateController::showTypes(const rapidjson::Document& reply) {
    areGamesKnown_ = true;
    typeButtons.clear();
    types_.show(JsonUtil::getArray(reply, game2::room::Games),
                [this](qel::QELReader* row, const rapidjson::Value& record) {
                    const int type = JsonUtil::getInt(record, game2::game::Type);
                    const int lettering = gameOfType(type).lettering;
                    showGameTitle(row, "title", lettering ? lettering : type, TitleScale);
                    auto* button = row->find<engine::Button>("btn");
                    if (!button) return;
                    typeButtons.push_back(button);
                    button->setOnClick([this, type](engine::Widget* chosen) {
                        for (engine::Button* other : typeButtons)
                            other->setEnabled(other != chosen);
                        loadRoomFields(type);
                    });
                    // The one that cannot be pressed is the chosen one.
                    if (type == gameType || gameType == NoType) {
                        // With NoType the first row is taken: loadRoomFields sets gameType at
                        // once, so later rows no longer match. A zone's game that is not in the
                        // list leaves no button chosen.
                        button->setEnabled(false);
                        loadRoomFields(type);
                    }
                });
}

// --- The questions

void RoomCreateController::loadRoomFields(int type) {
    gameType = type;
    // The old questions stay on the screen until the reply comes, and this flag keeps create from
    // sending them for the new game.
    areFieldsMissing_ = true;
    // After a failure each button can be pressed again, the chosen one too; otherwise the same
    // game could not be tried a second time.
    const auto offerAgain = [this](int) {
        for (engine::Button* button : typeButtons)
            button->setEnabled(true);
    };
    ui::load(owner(), {.url = "/rest/game2/room_fields",
                       .values = {{game2::room::Form, std::to_string(type)}},
                       .onAnswered =
                           [this, offerAgain](const rapidjson::Document& reply) {
                               isGranted(reply) ? showFields(reply) : offerAgain(200);
                           },
                       .onRefused = offerAgain,
                       .useCache = true});
}

void RoomCreateController::showFields(const rapidjson::Document& reply) {
    constexpr float HeightOfLine = 70; // with some room below the last one
    areFieldsMissing_ = false;
    // The touch handlers of the old options refer to these questions, so the options on
    // contentNode must go together with them.
    questions_.clear();
    if (!contentNode || !scrollView) return;
    contentNode->removeAllChildren();
    int lines = 0;
    // Each question starts where the last one ended: with 2, 1 and 3 lines they start at 0, 2 and
    // 3, and lines ends at 6.
    for (const rapidjson::Value& record : JsonUtil::getArray(reply, game2::field::List))
        lines += showQuestion(questions_.emplace_back(Question{RoomField(record), {}}), lines);

    const engine::Size view = scrollView->contentSize();
    // Six lines need 6 * 70 = 420. In a view 300 high the node moves up by 120, which puts the
    // first question at the top of the scrolled area. A short form takes the height of the view
    // and is not moved.
    const float height = std::max(HeightOfLine * float(lines), view.height);
    scrollView->setInnerSize({view.width, height});
    contentNode->setPositionY(height - view.height);
    scrollView->jumpToTop();
}

// Returns how many lines the question takes.
int RoomCreateController::showQuestion(Question& question, int line) {
    const RoomField& field = question.field;
    const engine::Vec2 down{0, -LineHeight * float(line)};
    addCaption(contentNode, field.name, NamePlace + down);
    if (field.isRequired) addCaption(contentNode, "*", MarkPlace + down, MarkColor);

    const int count = int(field.options.size());
    float x = 0;
    int row = 0; // of the option
    int lines = field.layout == RoomField::Layout::Flow ? 1 : 0;
    for (int i = 0; i < count; ++i) {
        const Row option = createOption(question, field.options[std::size_t(i)]);
        // Stopping at the first failure keeps marks in step with the options: tapOption takes mark
        // i for option i.
        if (!option.node) break;
        engine::Vec2 place = OptionPlace + down;
        const float room = option.width + OptionGap;
        if (field.layout == RoomField::Layout::Flow) {
            // The gap counts towards the width. Three options 200 wide need 270 each: the third
            // would reach 540 + 270 = 810, beyond 740, and starts the next row.
            if (x > OptionsWidth || x + room > OptionsWidth) {
                x = 0;
                ++row;
            }
            place.x += std::floor(x);
            x += room;
            lines = row + 1 + option.extraLines;
        } else if (field.layout == RoomField::Layout::Grid) {
            const bool isNote = field.kind == RoomField::Kind::Label;
            // An option 100 wide needs 170, so int(735 / 170) = 4 columns fit, and 6 options take
            // (6 + 3) / 4 = 2 lines. An option that is too wide still gets one column. count is at
            // least 1 inside the loop, so the bounds of clamp are in order.
            const int columns = isNote ? 1 : std::clamp(int((OptionsWidth - 5) / room), 1, count);
            row = i / columns;
            place.x += float(int(OptionsWidth) / columns * (i % columns));
            lines = (count + columns - 1) / columns + option.extraLines;
        } else {
            // Such a question takes no line, yet create can still send its chosen values, as it
            // reads questions_ and not the screen.
            place = {-232, -85}; // out of sight
        }
        place.y -= LineHeight * float(row);
        option.node->setPosition(place);
        contentNode->addChild(option.node);
    }
    return lines;
}

RoomCreateController::Row RoomCreateController::createOption(Question& question, const RoomField::Option& option) {
    const RoomField& field = question.field;
    auto* layout = qel::QELReader::create();
    auto* row = layout->read<engine::Node>("layout/roomcreate_item.qel");
    auto* title = layout->find<engine::Label>("title");
    auto* mark = layout->find<engine::Sprite>("input");
    auto* button = layout->find<engine::Button>("btn");
    if (!row || !title || !mark || !button) return {};
    title->setText(option.text);
    if (field.kind == RoomField::Kind::Label) {
        mark->setVisible(false);
        button->setVisible(false);
        // The text begins where a mark would stand, and goes on below.
        title->setAnchorPoint({0, 1});
        title->setPosition(title->position() + engine::Vec2(-MarkWidth + 10, NoteSize * 0.7f));
        title->setAlign(engine::HorizontalAlign::Left, engine::VerticalAlign::Top);
        title->setBox({NoteWidth, 0});
        title->setColor(NoteColor);
        title->setFontSize(NoteSize);
        // Measured after the box and the font size are set. A note 150 high takes ceil(150 / 65) =
        // 3 lines, of which 2 are extra; an empty one must not give -1.
        const int lines = int(std::ceil(title->contentSize().height / LineHeight));
        return {row, NoteWidth, std::max(0, lines - 1)};
    }
    const float width = title->boundingBox().width;
    if (auto* frame = engine::spriteFrames().find(markOf(field.kind, field.isChosen(option.value))))
        mark->initWithSpriteFrame(frame);
    question.marks.push_back(mark);
    // Stretches the button over mark and text: a text 145 wide and a button of 100 give a scale of
    // (145 + 55) / 100 = 2. It is made invisible but still takes touches.
    button->setScaleX((width + MarkWidth) / button->contentSize().width);
    button->setOpacity(0);
    button->setSwallowsTouches(false); // the form scrolls under a finger on an option
    // The handler keeps a reference to the question, so questions_ must not move its elements as
    // it grows; value is a copy.
    button->setOnTouch([this, &question, value = option.value](engine::Widget*, engine::TouchPhase phase) {
        tapOption(question, value, phase);
    });
    return {row, width, 0};
}

void RoomCreateController::tapOption(Question& question, const std::string& value, engine::TouchPhase phase) {
    const float place = scrollView->innerPosition().y;
    if (phase == engine::TouchPhase::Began) touchStartY = place;
    if (phase != engine::TouchPhase::Ended && phase != engine::TouchPhase::Cancelled) return;
    // The distance is tested first because choose changes the answer: a form that moved by 8 was
    // scrolled, one that moved by 3 was tapped. A cancelled touch is judged in the same way.
    if (std::abs(place - touchStartY) > ScrolledAway || !question.field.choose(value)) return;
    for (std::size_t i = 0; i < question.marks.size(); ++i) {
        const bool isChosen = question.field.isChosen(question.field.options[i].value);
        if (auto* frame = engine::spriteFrames().find(markOf(question.field.kind, isChosen)))
            question.marks[i]->setSpriteFrame(frame);
    }
}

// --- The room

void RoomCreateController::create() {
    if (gameType < 1 || !areGamesKnown_ || areFieldsMissing_) return;
    // Of several questions with one key the last one counts. Being a map, it is also walked in the
    // order of the keys, so the first missing answer told to the player need not be the topmost.
    std::map<std::string, const RoomField*> fields;
    for (const Question& question : questions_)
        if (!question.field.key.empty() && question.field.kind != RoomField::Kind::Label)
            fields[question.field.key] = &question.field;
    std::map<std::string, std::string> form;
    for (const auto& [key, field] : fields) {
        const std::string values = field->joinChosen();
        if (!values.empty())
            form[key] = values;
        else if (field->isRequired)
            return MessageController::tip(StringUtil::fill(ui::text("create_room_required"), field->name));
    }
    // Set after the answers, so that none of them can replace the game.
    form[game2::room::Form] = std::to_string(gameType);
    const std::string question = StringUtil::fill(ui::text("create_room_tip"), MainUtil::getGameNameCNByType(gameType));
    // The values are copied, so a yes sends what was chosen when the question was asked. The form
    // may be gone by the time of the answer, hence the weak reference.
    engine::Node* popup = ConfirmController::ask("room", question, [form, self = engine::Weak(this)](engine::Widget*) {
        if (self) self->postCreateRoom(form);
    });
    if (const auto* box = qel::findController<ConfirmController>(popup)) listChoices(box->reader.get());
}

// Below the words of the question, which scrolls when there are many.
void RoomCreateController::listChoices(qel::QELReader* question) const {
    auto* page = question->find<engine::ScrollView>("page");
    auto* words = question->find<engine::Label>("msg");
    if (!page || !words) return;
    constexpr float Gap = 14;
    std::vector<engine::Node*> rows;
    float height = words->contentSize().height + Gap;
    for (const Question& each : questions_) {
        const std::string chosen = each.field.describeChosen();
        auto* layout = qel::QELReader::create();
        auto* row = chosen.empty() ? nullptr : layout->read<engine::Node>("layout/roomchoice_item.qel");
        if (!row) continue;
        ui::setShortText(layout->find<engine::Label>("name"), each.field.name);
        ui::setShortText(layout->find<engine::Label>("value"), chosen);
        height += row->contentSize().height;
        rows.push_back(row);
    }
    const engine::Size view = page->contentSize();
    page->setInnerSize({view.width, height});
    // Centres the content if the page is taller: with an inner height of 300 and 200 of content
    // top is 250, which leaves 50 above and below. With equal heights it is the full height.
    float top = (page->innerSize().height + height) / 2;
    words->setPositionY(top - words->contentSize().height / 2);
    top -= words->contentSize().height + Gap;
    for (engine::Node* row : rows) {
        top -= row->contentSize().height;
        row->setPosition(0, top);
        page->addChild(row);
    }
    page->jumpToTop();
}

void RoomCreateController::postCreateRoom(const std::map<std::string, std::string>& params) {
    const auto enter = [this](const std::string& number) {
        if (!onCreated) return rooms::join(number);
        // Called before the form is removed, as the callback is a member and may go with it.
        onCreated(number);
        owner()->removeFromParent();
    };
    const auto close = [this](int code) {
        // Other refusals leave the form open with its answers, so that the player can change them
        // and try again.
        if (code == service::ScoreTooLow || code == service::ItemsMissing) owner()->removeFromParent();
    };
    rooms::open({.form = params, .owner = this, .onOpened = enter, .onRefused = close});
}
