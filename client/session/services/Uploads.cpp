/*
 * Matches the answers of the phone with the screens that asked, by means of three queues that last
 * as long as the program. A request registers the callbacks, queues its question and then invokes
 * the phone; a later callback finds the question, takes it out and hands a path or "" to
 * onArrived. Recordings are answered from the front, pictures by how far each has come. Files wait
 * behind a flag and a timer, so that one order is out at a time and a silent phone does not block
 * the rest.
 */
#include "session/services/Uploads.h"

#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "framework/QELDirector.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"

#include <algorithm>
#include <deque>

namespace uploads {

namespace {

struct Question {
    Question(engine::Node* asker, Arrived onArrived, std::function<void(const std::string&)> onChosen = {})
        : asker(asker)
        , isOfAScreen(asker)
        , onArrived(UserManager::getInstance()->forThisUser(std::move(onArrived)))
        , onChosen(std::move(onChosen)) {}

    engine::Weak<engine::Node> asker;
    // Noted at the start, because an empty `asker` could later mean either that no node was given
    // or that the node has gone.
    bool isOfAScreen;
    Arrived onArrived;
    std::function<void(const std::string&)> onChosen;
    bool isChosen = false;
    std::string order = {}; // for the phone, while the question waits for its turn

    bool isWanted() const { return !isOfAScreen || (asker && asker->isRunning()); }
};
using Questions = std::deque<Question>;

constexpr const char* FileTimer = "upload";
constexpr float PatienceWithAFile = 10 * 60; // seconds; a phone that says nothing until then has lost it

Questions picks;
Questions files;
bool isFileOnItsWay = false; // the first of them
Questions recordings;

void answerFile(const std::string& path);

void answer(Questions& questions, Questions::iterator question, const std::string& path) {
    // Taken out of the queue before the callback runs: one that asks again changes the deque, and
    // `question` would no longer be valid.
    const Question answered = std::move(*question);
    questions.erase(question);
    if (answered.isWanted())
        answered.onArrived(path);
    else
        engine::log("Nobody waits for the upload any more");
}

void answerFirst(Questions& questions, const std::string& path) {
    if (!questions.empty()) answer(questions, questions.begin(), path);
}

// --- Files go one at a time, as not every phone answers in the order in which it was asked

void sendNextFile() {
    if (isFileOnItsWay || files.empty()) return;
    // Flag and timer are set before the invoke, so that an answer given within that call finds
    // both and can clear them.
    isFileOnItsWay = true;
    qel::QELDirector::getInstance()->schedule([](float) { answerFile(""); }, 0, 0, PatienceWithAFile, {}, FileTimer);
    fn::FunctionFactory::getInstance()->invoke("platform", files.front().order);
}

void answerFile(const std::string& path) {
    // Phone and timer both end here. Whichever comes first clears the flag; an answer while no
    // file is out is dropped.
    if (!std::exchange(isFileOnItsWay, false)) return;
    qel::QELDirector::getInstance()->unschedule({}, FileTimer);
    answerFirst(files, path);
    // If the callback has just sent a file itself, the flag is set again and this call does
    // nothing.
    sendNextFile();
}

// --- Pictures that the user picks

// While one picture is on its way the user may pick the next one.
void answerPick(const std::string& answerOfThePhone) {
    const std::vector<std::string> words = fn::Function::splitString(answerOfThePhone, " ");
    const std::string outcome = words.empty() ? "" : words[0];
    const bool isUploaded = outcome == "imageUploadFinish" || outcome == "imageUploadFail";
    if (!isUploaded && outcome != "imagePickerFinish" && outcome != "imagePickerCancel") return;
    // Results of an upload belong to the oldest picture already chosen, those of the picker to the
    // oldest not yet chosen. With A uploading and B still in the picker, "imagePickerCancel" ends
    // B and "imageUploadFinish" ends A.
    auto pick = std::ranges::find(picks, isUploaded, &Question::isChosen);
    // A phone may report the upload without having told of the choice; then the oldest question
    // takes it. With an empty queue this is still end().
    if (pick == picks.end() && isUploaded) pick = picks.begin();
    if (pick == picks.end()) return;
    if (outcome != "imagePickerFinish")
        return answer(picks, pick, outcome == "imageUploadFinish" && words.size() > 1 ? words[1] : "");
    pick->isChosen = true;
    // Without a blank, npos + 1 wraps to 0, which stands for "no file told". In "imagePickerFinish
    // /a b.jpg" the blank is at 17, so the text from 18 on is taken, with its own blanks kept.
    const std::size_t blank = std::min(answerOfThePhone.find(' ') + 1, answerOfThePhone.size());
    // Copied, as the callback may change the queue that holds the original.
    if (const auto onChosen = pick->onChosen; onChosen && pick->isWanted())
        onChosen(blank > 0 ? answerOfThePhone.substr(blank) : "");
}

void listenToPhone() {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction("imagePicker_callback", answerPick);
    director->addFunction("upload_callback", answerFile);
    director->addFunction("audioRecorder_callback", [](const std::string& file) { answerFirst(recordings, file); });
}

// The question is queued before the invoke, so that even an immediate answer finds it.
std::string ask(Questions& questions, Question question, const char* module, const std::string& order) {
    listenToPhone();
    questions.push_back(std::move(question));
    return fn::FunctionFactory::getInstance()->invoke(module, order);
}

} // namespace

void pickPicture(engine::Node* asker, Pick pick) {
    ask(picks, {asker, std::move(pick.onArrived), std::move(pick.onChosen)}, "imagePicker",
        pick.way + " " + MainUtil::getUploadUrl(pick.folder));
}

void sendFile(engine::Node* asker, const std::string& file, const std::string& folder, Arrived onArrived) {
    listenToPhone();
    files.push_back({asker, std::move(onArrived)});
    files.back().order = "upload " + MainUtil::getUploadUrl(folder) + " " + file;
    sendNextFile();
}

std::string sendRecording(engine::Node* asker, const std::string& folder, Arrived onArrived) {
    return ask(recordings, {asker, std::move(onArrived)}, "platform",
               "audioRecorder stop " + MainUtil::getUploadUrl(folder));
}

} // namespace uploads
