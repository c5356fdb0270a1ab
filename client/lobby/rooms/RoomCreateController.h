// The form for a new room: the games on the left, and on the right the questions that the hall asks about a room of the
// chosen game. The room is joined when it is there, unless who opened the form wants its number himself.
#pragma once

#include "framework/QELController.h"
#include "lobby/rooms/RoomField.h"
#include "ui/RowList.h"

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace engine {
class Button;
class Sprite;
} // namespace engine

class RoomCreateController : public qel::QELController {
public:
    using Created = std::function<void(std::string number)>;

    // Without a parent the form stands on the running scene.
    static void showCreateRoom(engine::Node* parent, std::string argument, const Created& onCreated);

    void onEnter() override;
    void loadRoomTypes();
    void loadRoomFields(int type);
    void postCreateRoom(const std::map<std::string, std::string>& params);

    Created onCreated;

    QEL_COMPONENT(RoomCreateController)

private:
    static constexpr int NoType = -1;

    struct Question {
        RoomField field;
        std::vector<engine::Sprite*> marks; // on screen, one for each option
    };
    struct Row {
        engine::Node* node = nullptr;
        float width = 0;    // of its text
        int extraLines = 0; // that a long text takes below its first
    };

    void showTypes(const rapidjson::Document& reply);
    void showFields(const rapidjson::Document& reply);
    int showQuestion(Question& question, int line);
    Row createOption(Question& question, const RoomField::Option& option);
    void tapOption(Question& question, const std::string& value, engine::TouchPhase phase);
    void create();
    void listChoices(qel::QELReader* question) const;

    int gameType = NoType;
    bool areGamesKnown_ = false;
    bool areFieldsMissing_ = false; // those on screen, if any, belong to another game
    float touchStartY = 0;
    ui::RowList types_;
    std::vector<engine::Button*> typeButtons;
    engine::ScrollView* scrollView = nullptr;
    engine::Node* contentNode = nullptr;
    std::deque<Question> questions_; // their options on screen know them
};
