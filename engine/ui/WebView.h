// A web page within the window. It is touched, scrolled and typed into like any other. It cannot ask questions or open
// further windows.
//
// Only trusted places are shown here: the hall's own pages and files of the program. What leads elsewhere is reported
// and left to the system's browser; where no engine for pages is installed, everything is.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/ListView.h"
#include "engine/web/Pages.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

class WebView : public Widget {
public:
    static WebView* create() { return make<WebView>(); }
    WebView();
    ~WebView() override;

    // "http://host:port" or a folder: all below it is shown. For every view that opens from then on.
    static void setTrustedPlaces(const std::vector<std::string>& places);
    // One more for this view: a file that somebody has looked at. Before its first page.
    void trust(const std::string& place);

    // Stands in the place of a page that does not come. Set before the first one.
    void setFailureText(const std::string& text) { failureText_ = text; }

    // A web address, or the path of a file.
    void load(const std::string& address);
    void reload();
    void goBack();
    void goForward();
    bool canGoBack() const { return canGoBack_; }
    bool canGoForward() const { return canGoForward_; }
    std::string address() const { return address_; }
    bool isLoading() const { return isLoading_; }
    bool isSeen() const { return picture_->isVisible(); } // a page's picture is there
    const ListView* choices() const { return choices_; }  // while a list of the page is open
    void setScalesPageToFit(bool scales) { scalesPageToFit_ = scales; }
    bool scalesPageToFit() const { return scalesPageToFit_; }

    // Every load, reload, step back and step forward ends in one call, in a later frame.
    using Handler = std::function<void(WebView* sender, const std::string& address)>;
    void setOnFinished(Handler handler) { onFinished_ = std::move(handler); }
    // The page, a link or a redirect leads to a place that is not shown here.
    void setOnForeign(Handler handler) { onForeign_ = std::move(handler); }

    void visit(Renderer& renderer) override;
    void draw(Renderer& renderer) override;
    void onEnter() override;
    void onExit() override;

protected:
    void onSizeChanged() override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;

private:
    std::vector<std::string> allPlaces() const;
    bool open();
    void finish(const std::string& address, bool canGoBack, bool canGoForward);
    void leadAway(const std::string& address);
    void showPicture(const Image& picture);
    void takeText(bool isTyping);
    void offer(const std::vector<std::string>& choices, int chosen);
    void choose(int choice);
    void touchPage(web::TouchStep step, const Touch& touch);
    Vec2 toPage(Vec2 world) const; // in pixels of the page
    Size pagePixels() const;
    void fitPage();

    std::string address_;
    std::string failureText_;
    bool isLoading_ = false;
    bool canGoBack_ = false;
    bool canGoForward_ = false;
    bool scalesPageToFit_ = false;
    std::vector<std::string> places_;
    std::unique_ptr<web::Page> page_; // null while nothing of ours was shown
    Size pageSize_;                   // that it has been told
    Ref<ListView> choices_;           // while a list of the page is open
    Ref<Sprite> picture_;
    Ref<Texture> texture_;
    std::shared_ptr<Input::TextTarget> typing_;
    Input::Handle wheel_ = 0;
    Ref<Label> label_;
    Handler onFinished_;
    Handler onForeign_;
};

} // namespace engine
