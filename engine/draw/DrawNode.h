// Lines, dots and outlines in the node's own space. What is drawn stays until clear().
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

namespace engine {

class DrawNode : public Node {
public:
    static DrawNode* create(float lineWidth = 1) { return make<DrawNode>(lineWidth); }
    explicit DrawNode(float lineWidth);

    float lineWidth() const { return lineWidth_; }
    void drawLine(Vec2 from, Vec2 to, ColorF color);
    void drawRect(Vec2 from, Vec2 to, ColorF color);
    void drawSolidRect(Vec2 from, Vec2 to, ColorF color);
    void drawSegment(Vec2 from, Vec2 to, float radius, ColorF color);
    void drawPoint(Vec2 position, float size, ColorF color);
    void drawDot(Vec2 position, float radius, ColorF color);
    // `angle` in radians is where the outline begins and where the line to the centre goes.
    void drawCircle(Vec2 center, float radius, float angle, int segments, bool lineToCenter, float scaleX, float scaleY,
                    ColorF color);
    void drawPolygon(const std::vector<Vec2>& points, ColorF fill, float borderWidth, ColorF border);
    void clear();
    bool isEmpty() const { return vertices_.empty(); }

    void draw(Renderer& renderer) override;

private:
    void triangle(Vec2 a, Vec2 b, Vec2 c, ColorF color);
    void fadingEdge(Vec2 from, Vec2 to, Vec2 way, ColorF color);
    void sector(Vec2 center, float radius, float from, float to, ColorF color);
    float lineWidth_;
    std::vector<Vertex> vertices_; // three a triangle, in the node's space
};

} // namespace engine
