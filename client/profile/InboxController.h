// Messages of the hall to the user: something to accept, to confirm or to take, or just to know.
//
// A message names the function of the bus that its first button calls. The hall then hears that it was dealt with, and
// may answer with coins and with what to do next.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

#include <set>
#include <string>

struct PushMessage {
    int id = 0;
    std::string title;
    std::string detail;
    std::string kind;   // also the function that the first button calls
    std::string action; // its argument; without one nothing is called
};

class InboxController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    virtual void loadInbox(bool useCache);
    virtual void onOKClicked(const PushMessage& message);
    virtual void onDeleteClicked(const PushMessage& message);
    virtual void executeInbox(const std::string& kind, const std::string& action);

    QEL_COMPONENT(InboxController)

private:
    void fillRow(qel::QELReader* row, const rapidjson::Value& record);

    ui::RowList messages_;
    std::set<int> removed_;  // and may still stand in the list
    bool isPending_ = false; // the hall has not answered yet for the last message that was dealt with
};
