#include "ui/Load.h"

#include "engine/scene/Component.h"
#include "engine/scene/Node.h"
#include "ui/AskAgain.h"
#include "ui/LastAsked.h"
#include "ui/WaitingController.h"

namespace ui {

namespace {

// What a place remembers of its questions.
class Loading : public engine::Component {
public:
    static constexpr const char* Name = "loading";

    Loading() { setName(Name); }

    static engine::Ref<Loading> of(engine::Node* place) {
        auto* loading = engine::as<Loading>(place->component(Name));
        if (!loading) place->addComponent(loading = engine::make<Loading>());
        return loading;
    }

    LastAsked lastAsked;
    AskAgain askAgain;
};

} // namespace

void load(engine::Node* place, Question question) {
    if (!place) return;
    const engine::Ref<Loading> loading = Loading::of(place);
    WaitingController::showDataWaiting(place);
    AskAgain::forget(place);
    const auto answer = [loading, question, here = engine::Weak(place)](int status, const rapidjson::Document& reply) {
        if (!here) return;
        const auto again = [question, here] {
            Question anew = question;
            anew.useCache = false; // what came was of no use
            load(here.get(), std::move(anew));
        };
        const bool isRefused = status >= 400 && status < 500;
        if (status == 200 || isRefused) WaitingController::hideDataWaiting(here.get()); // else he waits on
        if (loading->askAgain.isAnswer(status, here.get(), again))
            question.onAnswered(reply);
        else if (question.onRefused && isRefused)
            question.onRefused(status);
    };
    const qel::Owner owner = question.owner ? question.owner : qel::Owner(place);
    qel::QELDirector::getInstance()->httpGetJson(question.url, question.values, loading->lastAsked.only(answer), owner,
                                                 question.useCache);
}

void forget(engine::Node* place) {
    if (!place) return;
    Loading::of(place)->lastAsked.forget();
    AskAgain::forget(place);
    WaitingController::hideDataWaiting(place);
}

} // namespace ui
