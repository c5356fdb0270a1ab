// The named commands: what screens, the app's Java side and the messages of servers ask the application for.
//
//     fn::FunctionFactory::getInstance()->invoke("joinRoom", "100200");
//
// Each takes one text and answers "". A command that lacks a word does nothing.
#pragma once

class GameApplication;

// Without a push service nobody reports to "push_callback", and it stays out.
void registerCommands(GameApplication& application, bool hasPushService);
