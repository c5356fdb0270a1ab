// What the program remembers from run to run: values under keys. Each write lasts at once. A value reads back as
// another type by conversion ("12" as 12, 1 as true), never by an error; a key that was never set yields the default.
#pragma once

#include <memory>
#include <string>

namespace engine {

class Settings {
public:
    bool getBool(const std::string& key, bool fallback = false) const;
    int getInt(const std::string& key, int fallback = 0) const;
    float getFloat(const std::string& key, float fallback = 0) const;
    double getDouble(const std::string& key, double fallback = 0) const;
    std::string getString(const std::string& key, const std::string& fallback = {}) const;
    void setBool(const std::string& key, bool value);
    void setInt(const std::string& key, int value);
    void setFloat(const std::string& key, float value);
    void setDouble(const std::string& key, double value);
    void setString(const std::string& key, const std::string& value);
    bool has(const std::string& key) const;
    void remove(const std::string& key);

private:
    friend Settings& settings();
    Settings();
    ~Settings();
    struct State;
    std::unique_ptr<State> state_;
};

Settings& settings();

} // namespace engine
