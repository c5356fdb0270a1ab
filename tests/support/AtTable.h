// A client at a table of the hall. The hall's clock moves with the client's frames.
#pragma once

#include "support/ScreenTest.h"

#include <future>

// `Service` is what answers at such tables: hall::landlord::Service or hall::poker::Service.
template <class Service>
class AtTable : public ScreenTest {
protected:
    explicit AtTable(Service& (hall::Server::*tables)())
        : tables_((server.*tables)()) {
        tables_.holdClock();
        tables_.seed(7);
    }

    // A frame here, and as much time there. No time passes while pictures are on their way.
    void tick() {
        waitForPictures();
        frame(1 / 60.f, ++ticks_ % drawnFrames_ == 0);
        tables_.advance(1 / 60.);
    }
    bool playUntil(const std::function<bool()>& condition, double seconds = 300) {
        for (int i = 0; i < seconds * 60; ++i) {
            if (condition()) return true;
            tick();
        }
        return condition();
    }
    void pass(double seconds) {
        playUntil([] { return false; }, seconds);
    }

    // Whoever runs the hall has gone. The player hears that, and not that his line is lost.
    void endHall() {
        std::promise<void> isFinished;
        server.finish([&] { isFinished.set_value(); });
        isFinished.get_future().wait();
        server.stop();
        ASSERT_TRUE(playUntil([] { return isShown("msg"); }, 20));
        pass(2);
        EXPECT_THAT(textOf("msg"), testing::HasSubstr("歇一小会儿"));
        tap("ok");
    }

    static constexpr int Seldom = 20;
    // One frame in so many is drawn. When pictures are asked for each takes its time.
    int drawnFrames_ = std::getenv("PICTURES") ? Seldom : 1;

    Service& tables_;

private:
    int ticks_ = 0;
};
