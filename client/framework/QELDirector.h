// What every screen asks for: layouts, scenes and popups, texts, requests, downloads, sound, connections and timers.
//
// There is one director, on the engine thread. Screens are named by their layout file ("layout/main.qel"). Whatever is
// asked for with an owner is dropped when that owner leaves the screen (see Owner.h). Failures are a log line and a
// null or empty result.
#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Log.h"
#include "engine/core/Object.h"
#include "engine/net/HttpClient.h"
#include "framework/FunctionFactory.h"
#include "framework/HttpJsonCallback.h"
#include "framework/JsonWebSocket.h"
#include "framework/Owner.h"
#include "framework/PlayerWindows.h"

#include <any>
#include <concepts>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {
class ImageView;
class Node;
class Scene;
class Sprite;
} // namespace engine

namespace qel {

class QELReader;

class QELDirector {
public:
    static QELDirector* getInstance();

    // --- Layouts. `userData` is a text or a record for the layout's controllers; they find it at their node when they
    // enter. Null when the file is missing.

    // Reads the layout, makes its controllers and starts the animations that start by themselves.
    static engine::Node* load(const std::string& layoutFile, bool playAnimations = true, std::any userData = {});

    engine::Scene* runScene(const std::string& layoutFile);
    // `transition` is a name such as "TransitionFade"; any other text switches at once.
    engine::Scene* replaceScene(const std::string& layoutFile, const std::string& transition = {}, float seconds = 0);
    // The running scene waits beneath and comes back when the new one is popped.
    engine::Scene* pushScene(const std::string& layoutFile, const std::string& transition = {}, float seconds = 0);
    // The same, and no scene that waits beneath comes back: it belongs to a user who has left.
    engine::Scene* replaceAllScenes(const std::string& layoutFile, const std::string& transition = {},
                                    float seconds = 0);
    engine::Scene* getTransitionScene(const std::string& name, float seconds, engine::Scene* scene);

    // Adds the layout above everything that `parent` shows already; without a parent to the running scene. That is the
    // old one until the next frame: what is added right after a change of scenes leaves with it.
    // What stands over the whole screen, or over the running scene, is a popup: it takes no touches while it comes, and
    // the second tap of a double tap neither hits it nor what it uncovers (see engine/scene/Input.h).
    static constexpr int BelowOverlays = 10000; // each has a higher order than the one before
    engine::Node* addNode(const std::string& layoutFile, std::any userData = {});
    engine::Node* addNode(engine::Node* parent, const std::string& layoutFile, std::any userData = {});
    // Takes a bool and nothing that only converts to one: a text here is the user data.
    engine::Node* addNode(engine::Node* parent, const std::string& layoutFile, std::same_as<bool> auto playAnimations,
                          std::any userData = {}) {
        return addOverlay(parent, layoutFile, playAnimations, std::move(userData));
    }

    // The same for a window that the player has asked for, and that a card table may close: see PlayerWindows.h.
    template <class... Arguments>
    engine::Node* openWindow(Arguments&&... arguments) {
        return windows::ofPlayer(addNode(std::forward<Arguments>(arguments)...));
    }

    // Brings the sheets and pictures of a screen ahead of it, without holding up the frames, so that it opens in one
    // frame and its transition runs smoothly:
    //
    //     director->prepare("layout/table.qel");
    //
    // `file` is a layout, with all that it includes, or a single sheet ("ui/cards.plist") or picture that code asks
    // for. Whoever opens the screen earlier just waits for the rest. `onReady` is told when everything has come.
    using FileCallback = std::function<void(const std::string& path)>;
    void prepare(const std::string& file, FileCallback onReady = {}, Owner owner = {});

    // --- Texts: the "Property" elements of a file that is loaded once under a name. The first file of a name stays.

    QELReader* loadResource(const std::string& resourceName, const std::string& layoutFile);
    const std::string& getResource(std::string_view resourceName,
                                   const std::string& key) const; // "" when there is none
    int getResourceInt(std::string_view resourceName, const std::string& key) const;

    // --- Dialogs

    // Nothing behind the node is touched. With `closeOutside` a touch outside `rect` removes it; an empty `rect` is the
    // node's own. A node named "chatBg" takes its parent along.
    void enableDialogMode(engine::Node* node, engine::Rect rect, bool closeOutside);
    // A touch outside the node hides it, and goes on to what lies there. "chatBg1" hides its parent.
    void enableDialogHide(engine::Node* node, bool hideOutside);

    // --- Timers, as the engine's scheduler times them: repeat 0 runs once. While a timer of an owner and key is
    // pending, a further call only gives it new times and keeps its function. Who must not be swallowed by others takes
    // a key of his own.

    void schedule(std::function<void(float)> callback, float interval, unsigned repeat, float delay, Owner owner = {},
                  const std::string& key = "QELDirector");
    void unschedule(Owner owner = {}, const std::string& key = "QELDirector");

    // --- Requests. Screens have better ways to ask the hall than these:
    //
    //     ui::load             what a part of the screen is empty without: a silent hall is asked again (ui/Load.h)
    //     ui::RowList          the same for a list, and ui::PagedList for one with pages
    //     service::ask         what the player does, and what has a code and a message (session/services/ServiceCall.h)
    //     ui::LastAsked        with httpGetJson: what nobody misses when it doesn't come
    //     initWebsocket        what goes on by itself: a table, the chats
    //
    // A path such as "/rest/game2/zones" goes to httpBaseUrl; a GET may have a whole address. Values are
    // sent as they are: free text goes through StringUtil::urlEncode first. With `useCache` a GET is answered from
    // memory when it can be, and then before the call returns; a reply that cannot be read is not kept.

    using Params = std::map<std::string, std::string>;
    using HttpCallback = engine::HttpClient::Callback;

    void httpGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner = {},
                     bool useCache = false);
    void httpGetJson(const std::string& url, HttpJsonCallback callback, Owner owner = {}, bool useCache = false);
    // A header is written "Name: value".
    void httpPostGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner = {},
                         std::vector<std::string> headers = {});
    void httpPostGetJson(const std::string& url, HttpJsonCallback callback, Owner owner = {});
    void httpPutGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner = {});
    void httpDeleteGetJson(const std::string& url, Params params, HttpJsonCallback callback, Owner owner = {});

    void httpGet(const std::string& url, Params params, HttpCallback callback, Owner owner = {}, bool useCache = false);
    void httpPost(const std::string& url, Params params, HttpCallback callback, Owner owner = {},
                  std::vector<std::string> headers = {});
    void httpPut(const std::string& url, Params params, HttpCallback callback, Owner owner = {});
    void httpDelete(const std::string& url, Params params, HttpCallback callback, Owner owner = {});

    // Drops the owner's requests and downloads, whose replies then reach nobody.
    void cancelHttpRequest(Owner owner);
    // Whether a request or download of the owner is under way.
    bool isValidTarget(Owner owner) const;
    void clearHttpCache() { httpCache_.clear(); }

    std::string httpBaseUrl;
    // Sees the status of each JSON reply that somebody waits for, before he does.
    std::map<int, std::function<void(int status)>> httpStatusHandlers;
    // The handlers hear no more of the requests that are under way: they were asked for a user who has left.
    void muteRequests() { ++mutings_; }

    // --- Downloads. Each file is fetched once and kept in the writable folder; a path goes to downloadBaseUrl, or to
    // httpBaseUrl while that is empty. A failure is a log line only. A picture is scaled to `size` and the node's user
    // text becomes its path. A node that is gone by then, or that has been given another picture, is left alone. What
    // is no picture, or a larger one than strangers may send, is not shown and not kept.

    void downloadFile(const std::string& url, FileCallback onDone, Owner owner = {});
    void downloadSprite(const std::string& url, engine::Sprite* sprite, Owner owner = {}); // at its size of now
    void downloadSprite(const std::string& url, engine::Sprite* sprite, engine::Size size, Owner owner = {});
    void downloadSprite(const std::string& url, engine::Sprite* sprite, engine::Size size, FileCallback onDone,
                        Owner owner = {});
    void downloadImageView(const std::string& url, engine::ImageView* view, engine::Size size, Owner owner = {});
    void downloadData(const std::string& url, std::function<void(std::vector<std::uint8_t>& bytes)> onDone,
                      Owner owner = {});
    std::string downloadBaseUrl;

    // --- Sound. Volumes are in percent and are remembered; at 0 nothing starts.

    void setEffectsVolume(int volume);
    int getEffectsVolume() const;
    void setMusicVolume(int volume);
    int getMusicVolume() const;
    void playEffect(const std::string& file, bool loop = false);
    void playMusic(const std::string& file, bool loop = true); // in place of the one that plays
    void stopMusic();

    int audioType = 1; // 1: every sound has an id of its own; 2: one music channel, and effects; else silence

    // --- Connections

    // Opens at once. An address that does not begin with "ws://" or "wss://" follows webSocketBaseUrl.
    std::unique_ptr<JsonWebSocket> initWebsocket(const std::string& url,
                                                 std::function<void(WebSocketState, JsonWebSocket*)> onState,
                                                 std::function<void(rapidjson::Document&)> onMessage);

    std::string webSocketBaseUrl;

    // --- The bus

    // A handler that always runs on the engine thread, in the next frame. Whoever calls it is answered by "" at once.
    void addFunction(const std::string& name, std::function<void(const std::string& argument)> handler,
                     Owner owner = {});

    // Drops all that the owner has here: requests, downloads and timers.
    void drop(Owner owner);

    // Makes a callback that is called once at most, and no more when its owner has left. The owner waits until it was
    // called or is thrown away, as that of a download that fails.
    template <class Argument>
    std::function<void(Argument)> whileOwned(Owner owner, std::function<void(Argument)> callback);

private:
    QELDirector();
    engine::Node* addOverlay(engine::Node* parent, const std::string& layoutFile, bool playAnimations,
                             std::any userData);

    void send(engine::HttpRequest::Method method, const std::string& address, std::string form, HttpCallback callback,
              std::vector<std::string> headers = {});
    void sendForm(engine::HttpRequest::Method method, const std::string& url, const Params& form, HttpCallback callback,
                  Owner owner, std::vector<std::string> headers = {});
    HttpCallback readJson(const std::string& url, HttpJsonCallback callback);
    std::string addressOf(const std::string& url, const Params& params) const; // of a GET

    std::string downloadAddress(const std::string& url) const;
    void deliverFile(const std::string& path);
    template <class Picture>
    void downloadPicture(const std::string& url, Picture* node, engine::Size size, FileCallback onDone, Owner owner);

    int overlayZOrder_ = BelowOverlays;
    std::map<std::string, engine::Ref<QELReader>, std::less<>> resources_;
    std::unordered_map<std::string, std::string> httpCache_;        // bodies by address
    unsigned mutings_ = 0;                                          // so far; a request remembers their number
    std::map<std::string, std::deque<FileCallback>> filesUnderWay_; // who waits for a file, by its path
    std::set<std::pair<Owner, std::uint64_t>> awaited_;             // what owners wait for
    std::uint64_t lastAwaited_ = 0;
    std::set<std::pair<Owner, std::string>> timers_; // by key
    int musicId_ = -1;
};

template <class Argument>
std::function<void(Argument)> QELDirector::whileOwned(Owner owner, std::function<void(Argument)> callback) {
    if (!owner) return callback;
    const auto awaited = std::make_pair(owner, ++lastAwaited_);
    awaited_.insert(awaited);
    std::shared_ptr<void> waiting(nullptr, [this, awaited](void*) { awaited_.erase(awaited); });
    return [this, awaited, waiting = std::move(waiting), callback = std::move(callback)](Argument argument) {
        if (awaited_.erase(awaited) == 0)
            engine::log("invalid target %llu", static_cast<unsigned long long>(awaited.first.id()));
        else if (callback)
            callback(argument);
    };
}

} // namespace qel
