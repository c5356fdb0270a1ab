/*
 * Counts the nodes through which a controller is on screen, as one controller may serve several,
 * and makes its owner leave with the last.
 */
#include "framework/QELController.h"

#include "engine/core/Log.h"

namespace qel {

QELController::QELController()
    : self_(Owner::makeNew()) {}

// Covers a controller that is destroyed without an exit, such as one whose nodes never entered.
QELController::~QELController() { self_.leave(); }

void QELController::onEnter() {
    QELComponent::onEnter();
    ++nodesOnScreen_;
}

void QELController::onExit() {
    QELComponent::onExit();
    // With two nodes entered the count goes 2, 1, 0, and only the second exit drops anything.
    if (--nodesOnScreen_ <= 0) self_.leave();
}

void QELController::onCommand(const std::string& command) {
    engine::log("QELController onCommand %s ", command.c_str());
}

} // namespace qel
