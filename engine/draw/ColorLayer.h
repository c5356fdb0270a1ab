// A rectangle of one colour, as large as the window unless told otherwise. Its colour and opacity are the node's own.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Scene.h"

namespace engine {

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

} // namespace engine
