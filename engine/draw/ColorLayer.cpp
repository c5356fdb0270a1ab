/*
 * The colour given at creation is split into the node's colour and opacity, and draw() joins the
 * displayed values of both again for one blended rectangle.
 */
#include "engine/draw/ColorLayer.h"

namespace engine {

ColorLayer::ColorLayer(Color4 color) {
    setColor({color.r, color.g, color.b});
    setOpacity(color.a);
}

ColorLayer* ColorLayer::create(Color4 color, Size size) {
    ColorLayer* layer = create(color);
    layer->setContentSize(size);
    return layer;
}

void ColorLayer::draw(Renderer& renderer) {
    if (displayedOpacity() == 0) return;
    renderer.rectangle(worldTransform(), Rect({}, contentSize()), Color4(displayedColor(), displayedOpacity()), blend_);
}

} // namespace engine
