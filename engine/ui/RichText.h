// Text made of pieces that each have their own font, colour or picture, wrapped together.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

class RichElement : public Object {
public:
    enum class Kind { Text, Picture, Node, NewLine };
    static RichElement* createText(int tag, Color3 color, int opacity, const std::string& text,
                                   const std::string& fontName, float fontSize);
    static RichElement* createPicture(int tag, Color3 color, int opacity, const std::string& file);
    static RichElement* createNode(int tag, Color3 color, int opacity, Node* node);
    static RichElement* createNewLine(int tag = 0);

    Kind kind = Kind::Text;
    int tag = 0;
    Color3 color;
    int opacity = 255;
    std::string text; // or the picture: a frame name in the cache, else a file
    std::string fontName;
    float fontSize = 0;
    std::string link; // a tap on the piece reports it
    bool underlined = false;
    Size size; // of the picture; a side of 0 keeps its own
    Weak<Node> node;

private:
    friend class RichText;
    Ref<Node> waiting_; // the node while the element stands in no text: there it is held as a part
};

class RichText : public Widget {
public:
    static RichText* create() { return make<RichText>(); }
    // One marked-up line: <font color='#RRGGBB' size='24' face='arial'>, <img src='name' width='' height=''/>, <br/>,
    // <a href='...'>, <b>, <i>, <u> inside plain text. Text that is not well formed is shown as it stands.
    static RichText* createWithMarkup(const std::string& markup, const std::string& fontName = {}, float fontSize = 24,
                                      Color3 color = {});
    RichText();

    // A node of an element enters and leaves with the element, as a child would.
    void pushBack(RichElement* element);
    void insert(RichElement* element, std::size_t index);
    void clear();
    std::size_t elementCount() const { return elements_.size(); }
    // Switches touch on, which texts leave off otherwise.
    void setOnLink(std::function<void(const std::string& link)> handler);
    // Measures and places the pieces now; otherwise it happens before the next drawing.
    void formatText();
    // While the size follows the content there is one line a line break; otherwise lines wrap at the width that is set.
    void setSizeFollowsContent(bool follows) override;
    void visit(Renderer& renderer) override;

protected:
    void onSizeChanged() override;
    void onClicked() override;

private:
    struct Character;
    struct Piece {
        Weak<Node> node;
        bool isMade; // by the text, which throws it away with the next formatting
        std::string link;
    };
    std::vector<Character> characters() const;
    void takeOut(RichElement* element);
    void clearPieces();
    void showPiece(const Character* first, const Character* last, Vec2 place, float lineHeight);
    void requestFormat();

    std::vector<Ref<RichElement>> elements_;
    std::vector<Piece> pieces_;
    std::function<void(const std::string&)> onLink_;
    bool formatted_ = false;
    bool formatting_ = false;
};

} // namespace engine
