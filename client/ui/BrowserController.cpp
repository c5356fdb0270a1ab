/*
 * Opens a popup whose root carries the wanted address as its text, and reads that text back once
 * the popup enters. An address of the web is loaded as it is, a file of the program's own is
 * looked up first, and anything else is only logged. From then on the web view's callbacks lead: a
 * finished page updates the buttons and takes the waiting sign away, while an address that the
 * view reports as foreign goes to the system's browser.
 */
#include "ui/BrowserController.h"

#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/net/Mask.h"
#include "engine/store/Files.h"
#include "engine/ui/WebView.h"
#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

engine::Node* BrowserController::show(engine::Node* parent, const std::string& address) {
    return qel::QELDirector::getInstance()->openWindow(parent, "layout/browser.qel", address);
}

void BrowserController::trustServers() {
    engine::WebView::setTrustedPlaces({fn::config("HOST"), fn::config("HOST_DL"), engine::files().root()});
}

void BrowserController::onEnter() {
    QELController::onEnter();
    onLoadUrl();
}

void BrowserController::onLoadUrl() {
    auto* view = reader->find<engine::WebView>("webView");
    if (!view) return;
    // The layout's y of the view is taken as the height of the bar. It has to be read here, before
    // showWays may set it to 0, and later pages use this copy.
    const float barHeight = view->position().y;
    const bool hasTwoLooks = reader->find("bar") && reader->find("single");
    const auto showWays = [this, barHeight, hasTwoLooks](engine::WebView* page) {
        // After a step back to the first page there is still a way forward, so the bar stays until
        // the history is empty on both sides.
        const bool isSingle = !page->canGoBack() && !page->canGoForward();
        if (hasTwoLooks) {
            for (const char* part : {"bar", "ways"})
                reader->setNodeVisiable(part, !isSingle);
            reader->setNodeVisiable("single", isSingle);
            page->setPositionY(isSingle ? 0 : barHeight);
            // Uses the y that was just set, so the order matters: in a popup 600 high with a bar
            // of 80 the page gets 520, and without the bar all 600.
            page->setContentSize({page->contentSize().width, owner()->contentSize().height - page->position().y});
        }
        if (auto* back = reader->find<engine::Widget>("retrunBtn")) back->setEnabled(page->canGoBack());
        if (auto* forward = reader->find<engine::Widget>("forwardBtn")) forward->setEnabled(page->canGoForward());
    };
    view->setOnForeign([this](engine::WebView*, const std::string& address) { leadAway(address); });
    view->setFailureText(ui::text("network_error"));
    reader->setNodeVisiable("foreign", false);
    const std::string address = owner()->userText();
    // A server's message may name any file: only those that belong to the program are opened.
    if (MainUtil::isValidUrl(address))
        view->load(address);
    else if (engine::files().isOwn(address)) {
        // The view must know the file as trusted before the load of it begins.
        view->trust(engine::files().find(address));
        view->load(engine::files().find(address));
    } else if (!address.empty())
        engine::log("browser refuses %s", engine::maskSession(address.substr(0, address.find('?'))).c_str());
    // Sets the buttons before any page has finished; for a refused or empty address no load is
    // started here that would do it later.
    showWays(view);
    // Asked of the view, so that a refused address leaves no waiting sign behind that no finished
    // page would take away.
    if (view->isLoading()) WaitingController::showDataWaiting(view);

    view->setOnFinished([showWays](engine::WebView* page, const std::string&) {
        WaitingController::hideDataWaiting(page);
        showWays(page);
    });
    reader->addClickEventListener("retrunBtn", [view](engine::Widget*) { view->goBack(); });
    reader->addClickEventListener("forwardBtn", [view](engine::Widget*) { view->goForward(); });
    for (const char* button : {"refreshBtn", "reloadBtn"})
        reader->addClickEventListener(button, [view](engine::Widget*) { view->reload(); });
}

// Pages of others open in the system's browser. It may not be seen, so the address stays here with a button.
void BrowserController::leadAway(const std::string& address) {
    // Keeps its own copy of the address, as the button may be pressed long after this method has
    // returned.
    const auto open = [this, address] {
        const bool isOpen = engine::device::openAddress(address);
        if (!isOpen) MessageController::tipRes("main", "no_browser");
        reader->setNodeVisiable("opened", isOpen);
        reader->setNodeVisiable("notOpened", !isOpen);
    };
    reader->setNodeVisiable("foreign", true);
    ui::setShortText(reader->find<engine::Label>("foreignLabel"), address);
    reader->addClickEventListener("openBtn", open);
    reader->addClickEventListener("stayBtn", [this] { reader->setNodeVisiable("foreign", false); });
    // The first try needs no press; "openBtn" repeats the same steps and corrects the two notes by
    // the new result.
    open();
}
