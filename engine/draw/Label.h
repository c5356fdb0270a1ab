// Text in one of four kinds: a system font by name, a TrueType file, a bitmap font (".fnt"), or a character map (cells
// of one size in a picture). The measured size is right at once after every change. The label's colour is that of the
// text.
//
// "arial" and every font name that the machine does not have fall back to an installed font with Chinese.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

enum class HorizontalAlign { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Typeface;

class Label : public Node {
public:
    static Label* create(std::string text = {}, std::string fontName = {}, float fontSize = 24, Size box = {},
                         HorizontalAlign horizontal = HorizontalAlign::Left,
                         VerticalAlign vertical = VerticalAlign::Top);
    // Null, with a log line, when the font cannot be read.
    static Label* createWithTrueType(const std::string& file, float fontSize, std::string text = {});
    static Label* createWithBitmapFont(const std::string& file, std::string text = {});
    // It stands by its lower left corner, other labels by their middle.
    static Label* createWithCharacterMap(const std::string& file, int cellWidth, int cellHeight,
                                         char32_t firstCharacter, std::string text = {});
    Label();
    ~Label() override;

    const std::string& text() const;
    void setText(std::string text);
    void setFontName(std::string name);
    float fontSize() const;
    void setFontSize(float size);
    HorizontalAlign horizontalAlign() const;
    VerticalAlign verticalAlign() const;
    void setAlign(HorizontalAlign horizontal, VerticalAlign vertical);
    // A side of 0 follows the text; a width above 0 wraps it.
    Size box() const;
    void setBox(Size box);
    // Wraps at this width without fixing the size; 0: no limit.
    void setMaxLineWidth(float width);
    void setBreaksOnlyAtBlanks(bool only);
    void setLineHeight(float height); // 0: the font's own
    void setOutline(Color4 color, int width);
    int lineCount() const;

    // Where a text cursor stands before the character of that index, and the height of a line.
    Vec2 caretPosition(std::size_t characterIndex) const;
    // How far each character moves the next one, in order.
    const std::vector<float>& advances() const;
    float lineHeight() const;

    // A side that differs from the measured one becomes that of the box; the other goes on following the text. Only a
    // font of the machine does so: the other kinds are never wrapped by a size.
    void setContentSize(Size size) override;
    void draw(Renderer& renderer) override;

private:
    static Label* createWith(std::shared_ptr<Typeface> face, float size, std::string text);
    void layOut();
    template <class T>
    void change(T& member, T value);
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace engine
