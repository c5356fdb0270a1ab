// Base of the panels of a chat from which something goes into it: coins, items, an invitation. The cells to choose from
// stand in a strip, two above each other. A touch beside the panel closes it.
//
// Its user data is the chat, a std::shared_ptr<ChatSession>. The finished message goes to `messageCallback`.
#pragma once

#include "engine/ui/ListView.h"
#include "framework/StringUtil.h"
#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class ChatPanel : public SocialBaseController {
public:
    void onEnter() override;
    // Offers what there is now.
    virtual void refreshListView() = 0;

protected:
    // Whether several hear the chat, so that a gift goes to whoever comes first.
    bool isForMany() const;

    // Fills in what the layout's "tip" leaves open.
    template <class... Values>
    void showTip(const Values&... values) {
        setTip(qel::StringUtil::fill(tipFormat_, values...));
    }

    using Fill = std::function<void(qel::QELReader* cell)>;
    // A cell of that layout. The whole of it can be tapped.
    static engine::Node* createCell(const char* layout, const Fill& fill, std::function<void()> onTap);
    // Asks the hall, and shows the cells that `create` makes of its answer.
    void loadCells(const std::string& url, float columnWidth,
                   std::function<std::vector<engine::Node*>(std::span<const rapidjson::Value> records)> create);
    void showCells(const std::vector<engine::Node*>& cells, float columnWidth);

    // Opens a shop over the chat. What it brings is offered as soon as it closes.
    void openShop(const char* layout);
    // Asks into how many portions a gift goes, or how many there are to be. `title` is a text of the resource "main".
    struct Choice {
        int portions = 1;
        bool isRandom = false;
        int quantity = 1;
    };
    void choose(const char* title, int most, std::function<void(const Choice& choice)> onChosen);
    // Has the hall take a gift from the player, and puts it into the chat. The panel waits for the answer; the gift
    // does not need it. `content` is the text's key.
    void give(const char* kind, const std::string& what, int portions, const char* content);
    void send(const std::string& text, const std::string& action);

    std::shared_ptr<ChatSession> session;
    engine::Weak<engine::ListView> listView;

private:
    void setTip(const std::string& text);
    void fitBoard(float width, std::size_t rows);

    std::string tipFormat_;
    float widest_ = 0; // the board, as the layout has it
    float highest_ = 0;
};
