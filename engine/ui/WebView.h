// Keeps an address and its history, and draws a plain placeholder with it: showing pages is the phone's part.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

class WebView : public Widget {
public:
    static WebView* create() { return make<WebView>(); }
    WebView();
    void load(const std::string& address);
    void reload();
    void goBack();
    void goForward();
    bool canGoBack() const { return current_ > 0; }
    bool canGoForward() const { return current_ + 1 < int(history_.size()); }
    std::string address() const { return current_ < 0 ? "" : history_[std::size_t(current_)]; }
    void setScalesPageToFit(bool scales) { scalesPageToFit_ = scales; }
    bool scalesPageToFit() const { return scalesPageToFit_; }
    // Every load, reload, step back and step forward ends in one call, in a later frame.
    void setOnFinished(std::function<void(WebView* sender, const std::string& address)> handler) {
        onFinished_ = std::move(handler);
    }
    void draw(Renderer& renderer) override;

protected:
    void onSizeChanged() override;

private:
    void show(int index);
    std::vector<std::string> history_;
    int current_ = -1;
    bool scalesPageToFit_ = false;
    Ref<Label> label_;
    std::function<void(WebView*, const std::string&)> onFinished_;
};

} // namespace engine
