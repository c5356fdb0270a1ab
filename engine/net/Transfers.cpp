/*
 * Runs HTTP transfers side by side on one thread with a curl multi handle. Other threads leave
 * tasks under a mutex and wake the thread; work() takes turns between these tasks, which may start
 * or abort transfers, and exchange(), which moves the data and finishes what has ended. Curl holds
 * raw pointers to the transfer, its headers and its error text, so an entry in `running` keeps
 * them alive until remove() has freed the handle. At the end of the program the thread stops
 * taking tasks and gives changes a last second.
 */
#include "engine/net/Transfers.h"

#include "engine/net/NotInherited.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <curl/curl.h>
#include <mutex>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <string_view>
#include <strings.h>
#include <sys/socket.h>
#include <thread>
#include <utility>
#include <vector>

namespace engine {

namespace {

constexpr long LeastOfAnExchange = 100; // bytes a second
constexpr long LeastOfAnUpload = 4096;
constexpr long PatienceWithAnUpload = 30; // seconds

struct FreeList {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
using List = std::unique_ptr<curl_slist, FreeList>;

// Curl takes a return other than the size as a failure and ends the transfer. Unpacked bytes are
// counted, so a small packed answer can't swell past the limit; a limit left at 0 lets no byte
// through.
std::size_t writeBody(char* bytes, std::size_t, std::size_t size, void* data) {
    Transfer* transfer = static_cast<Transfer*>(data);
    transfer->received += size;
    if (transfer->received > transfer->byteLimit) {
        transfer->error = "more than " + std::to_string(transfer->byteLimit) + " bytes";
        return 0;
    }
    return transfer->write({bytes, size}) ? size : 0;
}

int reportProgress(void* transfer, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    static_cast<Transfer*>(transfer)->progress(received, total);
    return 0;
}

// Called for each line of the head. "Set-Cookie: a=1" and then "Set-Cookie: b=2" give the name
// set-cookie with the value "a=1, b=2". hasNewCookies outlasts the clearing at a redirect, as the
// jar has taken those cookies too.
std::size_t readHeader(char* bytes, std::size_t, std::size_t size, void* data) {
    Transfer* transfer = static_cast<Transfer*>(data);
    std::string_view line(bytes, size);
    while (!line.empty() && std::isspace(static_cast<unsigned char>(line.back())))
        line.remove_suffix(1);
    const std::size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) transfer->headers.clear(); // the answer after a redirect
    if (line.starts_with("HTTP/") || colon == line.npos) return size;

    std::string name(line.substr(0, colon));
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    line.remove_prefix(std::min(line.find_first_not_of(" \t", colon + 1), line.size()));
    if (name == "set-cookie") transfer->hasNewCookies = true;
    std::string& value = transfer->headers[name];
    value += (value.empty() ? "" : ", ") + std::string(line);
    return size;
}

int prepareSocket(void*, curl_socket_t socket, curlsocktype) {
    keepFromPrograms(socket);
    // What only waits in the machine must not count as sent: on a poor line an upload would look finished, and silent.
    const int mostUnsent = 16 * 1024;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &mostUnsent, sizeof mostUnsent);
    return CURL_SOCKOPT_OK;
}

// Whether anybody on the way can read the exchange.
bool isOpen(const std::string& url) { return ::strncasecmp(url.c_str(), "http:", 5) == 0; }

long milliseconds(double seconds) { return long(seconds * 1000); }

} // namespace

// The reader must be attached to the share before the lines go in, or they would stay in the
// reader alone. The share has no lock functions, so it must be used on one thread.
CookieJar::CookieJar(const std::string& lines)
    : share_(curl_share_init())
    , reader_(curl_easy_init()) {
    curl_share_setopt(share_, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    curl_easy_setopt(reader_, CURLOPT_SHARE, share_);
    curl_easy_setopt(reader_, CURLOPT_COOKIEFILE, "");
    for (std::size_t start = 0, end; start < lines.size(); start = end + 1) {
        end = std::min(lines.find('\n', start), lines.size());
        if (end > start) curl_easy_setopt(reader_, CURLOPT_COOKIELIST, lines.substr(start, end - start).c_str());
    }
}

CookieJar::~CookieJar() {
    // The reader goes first, as curl refuses to free a share that a handle still uses.
    curl_easy_cleanup(reader_);
    curl_share_cleanup(share_);
}

std::string CookieJar::lines() const {
    curl_slist* lines = nullptr;
    curl_easy_getinfo(reader_, CURLINFO_COOKIELIST, &lines);
    // Frees the whole list from its head, while `lines` walks on below.
    const List owner(lines);
    std::string text;
    for (; lines; lines = lines->next)
        text += std::string(lines->data) + '\n';
    return text;
}

struct Transfers::State {
    // One transfer under way.
    struct Running {
        std::shared_ptr<Transfer> transfer;
        // Curl doesn't copy the list, so it must live as long as the handle.
        List headers;
        char error[CURL_ERROR_SIZE] = "";
    };

    // Guards the three below. What follows them needs no lock: wakeup is the one call on `multi`
    // that other threads make.
    std::mutex mutex;
    std::vector<std::function<void()>> tasks;
    std::size_t underWay = 0; // tasks that are being done, and what they have begun
    bool stopped = false;

    CURLM* multi = curl_multi_init();
    // A map, because curl holds pointers into the entries and new ones must not move them.
    std::map<CURL*, Running> running;
    // Declared last: work() starts at once and uses the fields above.
    std::thread thread{[this] { work(); }};

    void work() {
        while (runTasks())
            exchange();
        // What the player changed last still has a second to reach the server.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
        // No tasks are taken any more, but done() of one change may start the next in line, which
        // is then waited for as well.
        while (isSaving() && std::chrono::steady_clock::now() < end)
            exchange();
        while (!running.empty())
            remove(running.begin()->first);
    }

    void exchange() {
        int count = 0;
        curl_multi_perform(multi, &count);
        while (CURLMsg* message = curl_multi_info_read(multi, &count))
            if (message->msg == CURLMSG_DONE) finish(message->easy_handle, message->data.result);
        {
            // Only now, after done() has run, do ended transfers stop counting.
            const std::lock_guard lock(mutex);
            underWay = running.size();
        }
        // Sleeps until there is traffic or a wakeup, a second at most. A wakeup that came before
        // the call isn't lost: the poll then returns at once.
        curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
    }

    // False when the program ends.
    bool runTasks() {
        std::unique_lock lock(mutex);
        const std::vector<std::function<void()>> ready = std::exchange(tasks, {});
        // The tasks move from one count to the other under one lock, so underWay() doesn't drop in
        // between. With one transfer running and two tasks taken it is 3 until exchange() counts
        // again.
        underWay += ready.size();
        const bool goesOn = !stopped;
        lock.unlock();
        for (const std::function<void()>& task : ready)
            task();
        return goesOn;
    }

    bool isSaving() const {
        return std::any_of(running.begin(), running.end(), [](const auto& entry) {
            return entry.second.transfer->request.method != HttpRequest::Method::Get;
        });
    }

    void stop() {
        {
            std::lock_guard lock(mutex);
            stopped = true;
        }
        curl_multi_wakeup(multi);
        thread.join();
    }

    std::shared_ptr<Transfer> remove(CURL* handle) {
        // The handle goes before its entry, since it points to the entry's headers and error
        // buffer.
        curl_multi_remove_handle(multi, handle);
        curl_easy_cleanup(handle);
        return std::move(running.extract(handle).mapped().transfer);
    }

    void finish(CURL* handle, CURLcode result) {
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        const std::string detail = running[handle].error;
        const std::shared_ptr<Transfer> transfer = remove(handle);
        // A 404 arrives here as a success with status 404. When a transfer breaks off after a 200,
        // the status stays -1. An error set by writeBody() goes before curl's own words.
        if (result == CURLE_OK)
            transfer->status = int(status);
        else if (transfer->error.empty())
            transfer->error = detail.empty() ? curl_easy_strerror(result) : detail;
        // Comes last, when the handle is gone, because it may start or abort other transfers.
        transfer->done();
    }
};

// The comma sets the order: curl is set up before State makes its multi handle and starts the
// thread.
Transfers::Transfers()
    : state_((curl_global_init(CURL_GLOBAL_DEFAULT), new State)) {}

void Transfers::run(std::function<void()> task) {
    {
        std::lock_guard lock(state_->mutex);
        state_->tasks.push_back(std::move(task));
    }
    curl_multi_wakeup(state_->multi);
}

std::size_t Transfers::underWay() const {
    const std::lock_guard lock(state_->mutex);
    return state_->underWay + state_->tasks.size();
}

void Transfers::start(std::shared_ptr<Transfer> transfer) {
    using Method = HttpRequest::Method;
    CURL* handle = curl_easy_init();
    State::Running& running = state_->running[handle];
    running.transfer = transfer;
    const HttpRequest& request = transfer->request;
    const auto set = [handle](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };

    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // a name server that is silent does not hold up the end of the program
    set(CURLOPT_ERRORBUFFER, running.error);
    set(CURLOPT_SOCKOPTFUNCTION, prepareSocket);
    set(CURLOPT_CONNECTTIMEOUT_MS, milliseconds(transfer->connectTimeout));
    // A trickle counts as silence. Only a file may take as long as it needs.
    set(CURLOPT_LOW_SPEED_LIMIT, request.isUpload ? LeastOfAnUpload : LeastOfAnExchange);
    set(CURLOPT_LOW_SPEED_TIME,
        request.isUpload ? PatienceWithAnUpload : std::max(1L, long(transfer->readTimeout + 0.5)));
    if (!request.isUpload) set(CURLOPT_TIMEOUT_MS, milliseconds(transfer->timeLimit));
    if (transfer->compressed) set(CURLOPT_ACCEPT_ENCODING, "");
    if (transfer->cookies) {
        set(CURLOPT_SHARE, transfer->cookies->share_);
        set(CURLOPT_COOKIEFILE, ""); // reads no file: without it the shared cookies are neither sent nor kept
    }

    // A change is never repeated at another address: its password or receipt was meant for this one. What was asked for
    // in secret is not asked for in the open.
    set(CURLOPT_FOLLOWLOCATION, long(request.method == Method::Get));
    set(CURLOPT_REDIR_PROTOCOLS_STR, isOpen(request.url) ? "http,https" : "https");
    set(CURLOPT_MAXREDIRS, 10L);
    // Curl doesn't copy the body; it stays in the request, which `running` holds. The size is
    // given because a body may contain zero bytes. PUT and DELETE go the same way and change only
    // the method's name.
    if (request.method != Method::Get) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.data());
    }
    if (request.method == Method::Put) set(CURLOPT_CUSTOMREQUEST, "PUT");
    if (request.method == Method::Delete) set(CURLOPT_CUSTOMREQUEST, "DELETE");

    running.headers.reset(curl_slist_append(nullptr, "Expect:")); // or a large body waits for a word of the server
    for (const std::string& header : request.headers)
        curl_slist_append(running.headers.get(), header.c_str());
    set(CURLOPT_HTTPHEADER, running.headers.get());

    set(CURLOPT_HEADERFUNCTION, readHeader);
    set(CURLOPT_HEADERDATA, transfer.get());
    set(CURLOPT_WRITEFUNCTION, writeBody);
    set(CURLOPT_WRITEDATA, transfer.get());
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, reportProgress);
    set(CURLOPT_XFERINFODATA, transfer.get());
    curl_multi_add_handle(state_->multi, handle);
}

// Does nothing for a transfer that isn't running. done() doesn't come, so the caller has to answer
// for it.
void Transfers::abort(const std::shared_ptr<Transfer>& transfer) {
    for (const auto& [handle, running] : state_->running)
        if (running.transfer == transfer) {
            // Removes the entry this loop stands on, so it must return at once.
            state_->remove(handle);
            return;
        }
}

Transfers& transfers() {
    // Objects that are destroyed late may still cancel a request, so this one stays; only its thread ends with the
    // program.
    static Transfers& transfers = *new Transfers;
    static const struct Stopper {
        ~Stopper() { transfers.state_->stop(); }
    } stopper;
    return transfers;
}

} // namespace engine
