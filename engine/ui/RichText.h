// Text made of pieces that each have their own font, colour or picture, wrapped together.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

class RichElement : public Object {
public:
    enum class Kind { Text, Picture, NewLine };
    static RichElement* createText(int tag, Color3 color, int opacity, const std::string& text,
                                   const std::string& fontName, float fontSize);
    static RichElement* createPicture(int tag, Color3 color, int opacity, const std::string& file);
    static RichElement* createNewLine(int tag = 0);

    Kind kind = Kind::Text;
    int tag = 0;
    Color3 color;
    int opacity = 255;
    std::string text; // or the picture: a frame name in the cache, else a file
    std::string fontName;
    float fontSize = 0;
    bool underlined = false;
    Size size; // of the picture; a side of 0 keeps its own
};

class RichText : public Widget {
public:
    static RichText* create() { return make<RichText>(); }
    // One marked-up line: <font color='#RRGGBB' size='24' face='arial'>, <img src='name' width='' height=''/>, <br/>,
    // <b>, <i>, <u> inside plain text. Text that is not well formed is shown as it stands.
    static RichText* createWithMarkup(const std::string& markup, const std::string& fontName = {}, float fontSize = 24,
                                      Color3 color = {});
    RichText();

    void pushBack(RichElement* element);
    void insert(RichElement* element, std::size_t index);
    void clear();
    std::size_t elementCount() const { return elements_.size(); }
    // Measures and places the pieces now; otherwise it happens before the next drawing.
    void formatText();
    // While the size follows the content there is one line a line break; otherwise lines wrap at the width that is set.
    void setSizeFollowsContent(bool follows) override;
    void visit(Renderer& renderer) override;

protected:
    void onSizeChanged() override;

private:
    struct Character;
    std::vector<Character> characters() const;
    void addPiece(Node* node);
    void showPiece(const Character* first, const Character* last, Vec2 place, float lineHeight);
    void requestFormat();

    std::vector<Ref<RichElement>> elements_;
    std::vector<Weak<Node>> pieces_; // parts, thrown away with the next formatting
    bool formatted_ = false;
    bool formatting_ = false;
};

} // namespace engine
