// What a layout can attach to its nodes by naming a class: the base of all controllers, and the registry of their
// names.
//
// A class registers itself by one line in its body, and layouts then create it by that name:
//
//     class LoginController : public qel::QELController {
//     public:
//         void onEnter() override;
//
//         QEL_COMPONENT(LoginController)
//     };
//
// An unknown name gives null. The registry is filled while the library is loaded and only read afterwards.
#pragma once

#include "engine/core/Object.h"
#include "engine/scene/Component.h"

#include <string>

class QELComponent;

namespace qel {
class QELReader;
}

// Ties the name of a class to the function that makes one. There is one for each registered class; it registers itself.
class ClassInfo {
public:
    using Factory = QELComponent* (*)();
    ClassInfo(std::string className, Factory factory);
    virtual ~ClassInfo() = default;

    const std::string className;
    const Factory factory;
};

#define QEL_COMPONENT(Class)                                                                                           \
public:                                                                                                                \
    static QELComponent* createObject() { return engine::make<Class>(); }                                              \
    ClassInfo* GetClassInfo() const override { return &ms_classinfo; }                                                 \
    inline static ClassInfo ms_classinfo{#Class, &Class::createObject};                                                \
                                                                                                                       \
private:

class QELComponent : public engine::Component {
public:
    // The first record of a name stays. Always 1.
    static int Register(ClassInfo* info);
    // A new object of the class of that name, or null.
    static QELComponent* createObject(const std::string& className);
    static QELComponent* createObject();

    virtual ClassInfo* GetClassInfo() const { return &ms_classinfo; }
    // A text command of the layout's events or of another controller.
    virtual void onCommand(const std::string& command);

    // Of the layout that asked for this component. It is set before the component joins its nodes.
    engine::Weak<qel::QELReader> reader;

    static ClassInfo ms_classinfo;
};
