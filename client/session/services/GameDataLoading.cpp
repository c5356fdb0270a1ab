// Asks the server for what it offers: the game data, anew each day, and the products.
#include "session/UserManager.h"

#include "engine/device/Device.h"
#include "session/services/ServiceCall.h"

using rapidjson::Value;

namespace {

int today() { return engine::device::localTime().tm_yday; }

// What cannot be loaded changes nothing, and is not spoken of here.
void load(const std::string& url, qel::Owner owner, std::function<void(const Value& reply)> read,
          std::function<void()> failed = {}) {
    service::ask({.method = service::Method::Get,
                  .path = url,
                  .onSuccess = [read = std::move(read)](const service::Reply& reply) { read(reply.body); },
                  .failureTip = nullptr,
                  .onFailed = std::move(failed),
                  .owner = owner});
}

} // namespace

void UserManager::onProducts(const std::string& url, qel::Owner owner,
                             std::function<void(const std::vector<Product*>&)> callback, std::function<void()> failed) {
    if (!products.empty()) return callback(products);
    const auto read = [this, callback = std::move(callback)](const Value& reply) {
        readProducts(reply);
        callback(products);
    };
    load(url, owner, read, std::move(failed));
}

void UserManager::loadGameData(const std::string& url, qel::Owner owner, std::function<void()> callback,
                               std::function<void()> failed) {
    const auto read = [this, callback = std::move(callback)](const Value& reply) {
        readGameData(reply);
        dataDay = today();
        callback();
    };
    load(url, owner, read, std::move(failed));
}

void UserManager::loadDailyData(const std::string& url, qel::Owner owner, std::function<void()> callback) {
    if (!isNextDay()) return callback();
    load(url, owner, [this, callback = std::move(callback)](const Value& reply) {
        dataDay = today();
        readGameData(reply);
        callback();
    });
}

bool UserManager::isNextDay() const { return dataDay != today(); }
