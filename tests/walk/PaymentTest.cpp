#include "support/ScreenTest.h"

#include "desktop/DemoPayment.h"

class PaymentTest : public ScreenTest {};

TEST_F(PaymentTest, WhoHasPaidReadsWhatHeHasGot) {
    openWindow();
    runScene();
    DemoPayment::connect();
    bus()->invoke("demopay", "order 7a 6 万金币");
    bus()->invoke("iap", "paySuccess 7a");
    pass(0.5);
    EXPECT_EQ(textOf("msg"), "6 万金币 已经到账");
}
