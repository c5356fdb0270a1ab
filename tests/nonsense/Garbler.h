// Makes nonsense that is hard to tell from what makes sense: most of a message stays as it was, and something in it is
// missing, elsewhere, there twice or of another kind. The same seed makes the same nonsense of the same messages.
#pragma once

#include <boost/json/value.hpp>
#include <google/protobuf/message.h>

#include <deque>
#include <map>
#include <random>
#include <string>

class Garbler {
public:
    explicit Garbler(unsigned seed)
        : random_(seed) {}

    int below(int end) { return int(random_() % unsigned(end)); }
    bool chance(int percent) { return below(100) < percent; }
    template <class List>
    auto& oneOf(List& list) {
        return list[std::size_t(below(int(std::size(list))))];
    }

    // JSON stays JSON, mostly, and a frame of a landlord room one; a picture or a sound begins as one.
    std::string garble(const std::string& message);
    void garble(boost::json::value& message);
    void garble(google::protobuf::Message& message);

    // Remembers what stands under which key, for the next messages.
    void learn(const boost::json::value& message, const std::string& key = {});
    // What may stand under that key: something that has stood there before, or anything else.
    std::string value(const std::string& key);
    std::string anyText();
    std::int64_t anyNumber();

private:
    boost::json::value anyValue();
    std::string garbleBytes(std::string bytes);

    std::mt19937 random_;
    std::map<std::string, std::deque<std::string>> known_;
};
