/*
 * Plays a demo payment over the bus: the order's text and price show first, and paySuccess with
 * the same id, 7a, turns them into the arrival message.
 */
#include "support/ScreenTest.h"

#include "desktop/DemoPayment.h"

class PaymentTest : public ScreenTest {};

TEST_F(PaymentTest, WhoHasPaidReadsWhatHeHasGot) {
    openWindow();
    runScene();
    DemoPayment::connect();
    bus()->invoke("demopay", "order 7a 6 万金币\n¥6");
    frame();
    EXPECT_TRUE(textOf("msg").starts_with("6 万金币，¥6\n"));
    bus()->invoke("iap", "paySuccess 7a");
    pass(0.5);
    EXPECT_EQ(textOf("msg"), "6 万金币已经到账");
}
