/*
 * Takes pictures of the login and loading screens in three window sizes, and of the login screen
 * with one to seven login types.
 */
#include "login/LoginTest.h"

TEST_F(LoginTest, Looks) {
    for (const auto& [name, size] : {std::pair{"", engine::Size{1334, 750}}, std::pair{"_wide", engine::Size{2340, 1080}}, std::pair{"_high", engine::Size{1024, 768}}}) {
        open(size);
        for (const char* types : {"guest", "guest;mobile", "guest;mobile;account", "guest;mobile;account;weixinweb;qq;weibo;x"}) {
            config("LOGIN_TYPE", types);
            director()->replaceScene("layout/login.qel");
            pass(2);
            // The number is that of the types, one more than the semicolons: "guest;mobile" gives
            // login2.
            look("login" + std::to_string(std::count(types, types + strlen(types), ';') + 1) + name);
        }
        director()->replaceScene("layout/loading.qel");
        pass(2);
        look("loading" + std::string(name));
        engine::director().reset();
        engine::canvas().close();
    }
}
