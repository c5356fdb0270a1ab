// Measures on an ellipse for a node that is to travel along one. The action itself does not move its node yet.
#pragma once

#include "engine/scene/Action.h"

class EllipseMove : public engine::FiniteAction {
public:
    static EllipseMove* create(float seconds, double value, bool flag, float centreX, float centreY, float a, float b) {
        return engine::make<EllipseMove>(seconds, value, flag, engine::Vec2(centreX, centreY), a, b);
    }
    EllipseMove(float seconds, double value, bool flag, engine::Vec2 centre, float a, float b)
        : FiniteAction(seconds)
        , value_(value)
        , flag_(flag)
        , centre_(centre)
        , a_(a)
        , b_(b) {}

    // The angle of the node's place, in radians; not a number when it stands further out than the ellipse reaches.
    double caclDegree(const engine::Node* node) const;
    // The eighth of the circle that holds the angle, 1 to 8.
    static int caclXiangxian(double angle);

    void update(float) override {}
    EllipseMove* clone() const override {
        return engine::make<EllipseMove>(duration(), value_, flag_, centre_, a_, b_);
    }
    EllipseMove* reverse() const { return engine::make<EllipseMove>(duration(), value_, !flag_, centre_, a_, b_); }

private:
    const double value_;
    const bool flag_;
    const engine::Vec2 centre_;
    const float a_;
    const float b_;
};
