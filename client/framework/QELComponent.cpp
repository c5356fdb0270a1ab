/*
 * Keeps a map from class names to ClassInfo records and makes components by name. A ClassInfo
 * enters itself into the map while it is constructed; createObject looks the name up later and
 * calls the record's factory.
 */
#include "framework/QELComponent.h"

#include "engine/core/Log.h"

#include <map>

namespace {

// Made by the first class that registers: classes do so while the library is loaded, in any order.
std::map<std::string, ClassInfo*>& classRegistry() {
    // Never deleted, so static objects can still use the map while the program shuts down.
    static auto* const registry = new std::map<std::string, ClassInfo*>;
    return *registry;
}

} // namespace

ClassInfo QELComponent::ms_classinfo{"QELComponent", [] { return QELComponent::createObject(); }};

ClassInfo::ClassInfo(std::string className, Factory factory)
    : className(std::move(className))
    , factory(factory) {
    QELComponent::Register(this);
}

int QELComponent::Register(ClassInfo* info) {
    if (info) classRegistry().emplace(info->className, info);
    return 1;
}

QELComponent* QELComponent::createObject(const std::string& className) {
    const auto info = classRegistry().find(className);
    // A record without a factory counts as an unknown name.
    return info != classRegistry().end() && info->second->factory ? info->second->factory() : nullptr;
}

QELComponent* QELComponent::createObject() { return engine::make<QELComponent>(); }

void QELComponent::onCommand(const std::string& command) { engine::log("QELComponent onCommand %s ", command.c_str()); }
