// An address cut into its parts. Parts that it lacks are empty; so are all but the scheme when it is no address.
#pragma once

#include <string>
#include <string_view>

class URL {
public:
    explicit URL(std::string_view text) { Init(text); }
    bool Init(std::string_view text);

    std::string scheme; // in lower case
    std::string host;   // with the brackets of an IPv6 address
    std::string port;
    std::string path;
    std::string query;
    std::string fragment;
    std::string user;
    std::string password;
};
