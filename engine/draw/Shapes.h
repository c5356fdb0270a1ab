// Nodes without a picture of their own: colour layers and drawn shapes.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Scene.h"

#include <vector>

namespace engine {

// A rectangle of one colour, as large as the window unless told otherwise. Its colour and opacity are the node's own.
class ColorLayer : public Layer {
public:
    static ColorLayer* create(Color4 color = {0, 0, 0, 255}) { return make<ColorLayer>(color); }
    static ColorLayer* create(Color4 color, Size size);
    explicit ColorLayer(Color4 color);
    void setBlend(Blend blend) { blend_ = blend; }
    void draw(Renderer& renderer) override;

protected:
    Blend blend_ = Blend::Normal;
};

// Runs from one colour to another along a direction: (0, -1) is from top to bottom.
class GradientLayer : public ColorLayer {
public:
    static GradientLayer* create(Color4 start = {}, Color4 end = {}, Vec2 direction = {0, -1}) {
        return make<GradientLayer>(start, end, direction);
    }
    GradientLayer(Color4 start, Color4 end, Vec2 direction);
    void setStartColor(Color3 color);
    void setEndColor(Color3 color);
    void setDirection(Vec2 direction);
    Vec2 direction() const { return direction_; }
    void draw(Renderer& renderer) override;

private:
    Color4 start_;
    Color4 end_;
    Vec2 direction_;
};

// Lines, dots and outlines in the node's own space. What is drawn stays until clear().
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
