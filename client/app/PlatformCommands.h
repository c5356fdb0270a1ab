// Commands by which the platform's modules report what became of something: a purchase, a share, the push service.
#pragma once

#include "app/CommandCall.h"

void hearStore(const CommandCall& call);       // "paysuccess <receipt> <signature>", else it failed
void hearPayment(const CommandCall& call);     // "paySuccess", else it failed
void hearShare(const CommandCall& call);       // "shareSuccess ..." or "shareFault ..."
void hearPushService(const CommandCall& call); // "registerSuccess", else the hall asks for messages itself
