// What all ways of signing in have in common: the form that goes out, and the reply that comes back.
//
// A form tells who wants in, and on what kind of client. Its values are whatever people type and devices are called,
// and they reach the server unchanged. A reply that holds a user signs that user in; what is shown meanwhile, and when
// it fails, is up to the screen that asked.
#pragma once

#include "framework/HttpJsonCallback.h"
#include "framework/Owner.h"
#include "framework/QELDirector.h"
#include "wire/user2.h"

#include <functional>
#include <string>

namespace qel {
class QELController;
}

namespace login {

using Form = qel::QELDirector::Params;

// Posts the form to that path of the user service. The client adds these details about itself.
void post(const std::string& path, Form form, user2::Details details, HttpJsonCallback callback, qel::Owner owner);

// Has a code sent to that phone. The code may be there before the answer is, so nothing else waits for it.
void askForCode(const std::string& number, std::function<void(int status, const rapidjson::Document& reply)> callback,
                qel::Owner owner);

// Whether the server says no. What it wants the user to hear has then been run.
bool isRefused(const rapidjson::Document& reply);

enum class Outcome {
    SignedIn,
    Refused,
    Failed, // no answer, an error, or a reply without a user
};

// `module` is the one of the outside account that the user came with, "" for an account of the hall.
Outcome readReply(int status, const rapidjson::Document& reply, const std::string& module = {});
// The text, in the resource "main", that says why a name or number with its password or code was not taken.
const char* failureKey(int status, const char* otherwise = "msg14");
// Signs the user of the reply in; false when there is none.
bool readUser(const rapidjson::Document& reply);
// Loads what the hall offers to the user who has just signed in, and shows the lobby.
void enterHall();

// Says that text of the resource "main" over the form.
void tip(engine::Node* form, const char* key);

// What a form sends to sign in or to bind, however often people press its buttons: one such request is under way at a
// time, whatever else the form asks for, and none follows once the user is in. The form shows meanwhile that it waits.
// It can be used again at once when the hall could not be loaded.
class FormRequest {
public:
    // For the buttons, which rest after each press.
    static constexpr int SecondsBetweenPresses = 2;

    explicit FormRequest(qel::QELController* form);
    ~FormRequest();
    FormRequest(const FormRequest&) = delete;
    FormRequest& operator=(const FormRequest&) = delete;

    bool isFree() const;
    // Leads to the lobby, or says over the form why not. `onSignedIn` comes before the lobby.
    void signIn(const std::string& path, Form form, user2::Details details, std::function<void()> onSignedIn = {});
    // For what does not sign in. The waiting ends with the answer.
    void send(const std::string& path, Form form, user2::Details details, HttpJsonCallback onReply);

private:
    void post(const std::string& path, Form form, user2::Details details, HttpJsonCallback onReply);

    qel::QELController* form_;
    bool isUnderWay_ = false;
    bool isIn_ = false;
};

} // namespace login
