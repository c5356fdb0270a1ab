/*
 * Asks the hall for a place on screen and keeps the state of that in a component on the place
 * itself. Each call of load() takes a new number there, which silences the answers to earlier
 * ones. A reply of 200 or a refusal ends the question; any other status starts a timer that calls
 * load() again with the same question. forget() ends both the waiting answer and the timer.
 */
#include "ui/Load.h"

#include "engine/scene/Component.h"
#include "engine/scene/Node.h"
#include "ui/LastAsked.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

#include <utility>

namespace ui {

namespace {

// What a place remembers of its questions.
class Loading : public engine::Component {
public:
    static constexpr const char* Name = "loading";

    // of() finds the component again by this name; without it each call would add another one.
    Loading() { setName(Name); }

    static engine::Ref<Loading> of(engine::Node* place) {
        auto* loading = engine::as<Loading>(place->component(Name));
        if (!loading) place->addComponent(loading = engine::make<Loading>());
        return loading;
    }

    // The player hears once that the network is slow, until there was an answer.
    void askSoon(engine::Node* place, std::function<void()> ask) {
        // exchange() returns the old value, so only the first failure shows the tip, until an
        // answer sets the flag back.
        if (!std::exchange(isSlow, true)) MessageController::tipRes("main", "load_waits");
        place->scheduleOnce(
            Timer, [ask = std::move(ask)](float) { ask(); }, Seconds);
    }
    static void stopAsking(engine::Node* place) { place->unschedule(Timer); }

    bool isSlow = false;
    LastAsked lastAsked;

private:
    // One name for each place's timer, so that stopAsking() can end it without knowing who started
    // it.
    static constexpr const char* Timer = "ask again";
    static constexpr float Seconds = 5;
};

} // namespace

void load(engine::Node* place, Question question) {
    if (!place) return;
    const engine::Ref<Loading> loading = Loading::of(place);
    if (question.showsWaiting) WaitingController::showDataWaiting(place);
    // A repeat still waiting here belongs to an earlier question. Left running, it would ask that
    // one again and shut out the answer to this one.
    Loading::stopAsking(place);
    // The component is held, but the place only weakly: a request under way must not keep a closed
    // screen alive.
    const auto answer = [loading, question, here = engine::Weak(place)](int status, const rapidjson::Document& reply) {
        if (!here) return;
        // 404 is a refusal and final; 500, or any other status that is neither 200 nor 4xx, is
        // asked again.
        const bool isRefused = status >= 400 && status < 500;
        if (status != 200 && !isRefused) { // he waits on
            loading->askSoon(here.get(), [question, here] {
                Question anew = question;
                anew.useCache = false; // what came was of no use
                load(here.get(), std::move(anew));
            });
            // Comes after the repeat was planned, so the callback may still call forget() to stop
            // it. The waiting sign stays.
            if (question.onSilent) question.onSilent();
            return;
        }
        loading->isSlow = false;
        // Hidden before the callbacks run: one that loads something else into the same place then
        // keeps its new sign.
        if (question.showsWaiting) WaitingController::hideDataWaiting(here.get());
        if (!isRefused)
            question.onAnswered(reply);
        else if (question.onRefused)
            question.onRefused(status);
    };
    const qel::Owner owner = question.owner ? question.owner : qel::Owner(place);
    qel::QELDirector::getInstance()->httpGetJson(question.url, question.values, loading->lastAsked.only(answer), owner,
                                                 question.useCache);
}

void forget(engine::Node* place) {
    if (!place) return;
    // Raises the number, so an answer still under way finds itself outdated and is dropped.
    Loading::of(place)->lastAsked.forget();
    Loading::stopAsking(place);
    WaitingController::hideDataWaiting(place);
}

} // namespace ui
