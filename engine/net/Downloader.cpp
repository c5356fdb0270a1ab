/*
 * Fetches addresses into files or memory, a few at a time, and reports back on the engine thread.
 * A request is entered in `receivers` there and handed through transfers().run() to the network
 * thread, which queues it, starts it when a place is free and collects its data. Results return
 * through post(), where the receiver is taken out of the map and called. The id is the link
 * between both sides: once it is gone from `receivers`, late reports and results fall silent.
 * Since neither side touches the other's containers, there is no lock.
 */
#include "engine/net/Downloader.h"

#include "engine/core/Limits.h"
#include "engine/core/Loop.h"
#include "engine/net/Transfers.h"
#include "engine/store/PartFile.h"

#include <atomic>
#include <deque>
#include <map>
#include <utility>

namespace engine {

namespace {

// So many files come at a time; the others wait for their turn.
constexpr std::size_t MaximumRunning = 6;
constexpr double TimeLimit = 600; // so that trickling ones do not keep the places for ever

} // namespace

// The receivers belong to the engine thread, the queue to the network thread.
struct Downloader::State {
    // Either `file` or `memory` is set, depending on which public method made it. The other
    // callbacks may be empty.
    struct Receiver {
        std::function<void(const std::string& path)> file;
        std::function<void(std::vector<std::uint8_t> bytes)> memory;
        Failure failed;
        Progress progress;
    };

    // How far a download is. There is one report under way at most, so one a frame.
    struct Report {
        // Written by the network thread and read by the engine thread, hence atomic. Shared
        // ownership lets a posted report outlive its download.
        std::atomic<std::int64_t> received = 0;
        std::atomic<std::int64_t> total = 0;
        std::atomic<bool> posted = false;
    };

    // A file on its way into its place, or into memory when it has no path.
    struct Download : Transfer {
        // A bare pointer, as are the `this` captures below, so the State has to outlive whatever
        // still waits in either thread.
        State* state = nullptr;
        Id id = 0;
        std::string path;
        std::unique_ptr<PartFile> file;
        std::vector<std::uint8_t> bytes;
        std::shared_ptr<Report> report;

        bool write(std::string_view piece) override {
            // With a file the bytes go straight to it and `bytes` stays empty; its result tells
            // the transfer whether the piece was taken.
            if (file) return file->write(piece);
            bytes.insert(bytes.end(), piece.begin(), piece.end());
            return true;
        }
        void progress(std::int64_t received, std::int64_t total) override {
            // Reports only when the count has changed. It starts at 0, so nothing is told before
            // the first byte.
            if (!report || received == report->received) return;
            report->received = received;
            report->total = total;
            // exchange() returns the old value, so just the first change posts. Later ones merely
            // update the numbers, which the waiting report then reads.
            if (!report->posted.exchange(true)) state->reportProgress(id, report);
        }
        void done() override { state->finish(*this); }
    };

    Id lastId = 0;
    std::map<Id, Receiver> receivers;

    std::deque<std::shared_ptr<Download>> waiting;
    // Weak, so the map does not keep a transfer alive; its size is what counts against the limit.
    std::map<Id, std::weak_ptr<Download>> running;

    Id add(const std::string& url, const std::string& path, Receiver receiver) {
        auto download = std::make_shared<Download>();
        download->state = this;
        // Ids start at 1, so the 0 that a Download begins with is not handed out.
        download->id = ++lastId;
        download->request.url = url;
        download->timeLimit = TimeLimit;
        download->byteLimit = limits::DownloadBytes;
        download->path = path;
        if (receiver.progress) download->report = std::make_shared<Report>();
        // Entered before the work is handed over, so no result can come for an unknown id.
        receivers[lastId] = std::move(receiver);
        transfers().run([this, download = std::move(download)] {
            waiting.push_back(download);
            advance();
        });
        return lastId;
    }

    // Fills the free places in the order of asking. It is called after whatever may add a download
    // or free a place: add(), cancel() and finish().
    void advance() {
        while (!waiting.empty() && running.size() < MaximumRunning) {
            const std::shared_ptr<Download> download = std::move(waiting.front());
            waiting.pop_front();
            // The PartFile is made when the turn comes and not while the download waits. Without a
            // path the bytes are gathered in memory.
            if (!download->path.empty()) download->file = std::make_unique<PartFile>(download->path, 0644);
            running[download->id] = download;
            transfers().start(download);
        }
    }

    // The network thread's half of a cancellation. The download is either still waiting or
    // running; when it has already finished, nothing is found and nothing happens.
    void cancel(Id id) {
        std::erase_if(waiting, [id](const std::shared_ptr<Download>& download) { return download->id == id; });
        const auto found = running.find(id);
        if (found == running.end()) return;
        transfers().abort(found->second.lock());
        running.erase(found);
        advance();
    }

    // The place is given back first, so that advance() at the end can fill it. A file's error is
    // checked before the status, because it tells the cause when a failed write has ended the
    // transfer. Codes are -2 for the file, -1 for the transfer, else the status: 204 / 100 is 2
    // and passes, 404 / 100 is 4 and fails. The file's finish() is called only after these checks.
    void finish(Download& download) {
        running.erase(download.id);
        const std::string noPlace = download.file ? download.file->error() : std::string();
        if (!noPlace.empty())
            fail(download.id, {-2, noPlace});
        else if (download.status < 0)
            fail(download.id, {-1, download.error});
        else if (download.status / 100 != 2)
            fail(download.id, {download.status, "status " + std::to_string(download.status)});
        else if (download.file && !download.file->finish())
            fail(download.id, {-2, download.file->error()});
        else
            succeed(download);
        advance();
    }

    void succeed(Download& download) {
        // The bytes are moved and the rest is copied, so the callback does not depend on the
        // Download. The lambda is mutable because it moves the bytes on to the receiver.
        post([this, id = download.id, path = download.path, bytes = std::move(download.bytes)]() mutable {
            // The receiver leaves the map before it is called, so a callback that cancels its own
            // id finds nothing to do.
            const Receiver receiver = take(id);
            if (receiver.file) receiver.file(path);
            if (receiver.memory) receiver.memory(std::move(bytes));
        });
    }

    void fail(Id id, DownloadError error) {
        post([this, id, error = std::move(error)] {
            const Receiver receiver = take(id);
            if (receiver.failed) receiver.failed(error);
        });
    }

    void reportProgress(Id id, const std::shared_ptr<Report>& report) {
        post([this, id, report] {
            // Reset before the numbers are read. A change that comes in between then posts a new
            // report, where the other order could lose the last one.
            report->posted = false;
            const auto found = receivers.find(id);
            if (found == receivers.end()) return;
            // A copy, because cancelling erases the receiver and would destroy the function while
            // it runs.
            const Progress progress = found->second.progress; // it may cancel the download
            progress(report->received, report->total);
        });
    }

    // Empty when the download was cancelled.
    Receiver take(Id id) {
        auto node = receivers.extract(id);
        return node ? std::move(node.mapped()) : Receiver();
    }
};

Downloader::Downloader()
    : state_(std::make_unique<State>()) {}

Downloader::Id Downloader::toFile(const std::string& url, const std::string& path,
                                  std::function<void(const std::string& path)> done, Failure failed,
                                  Progress progress) {
    return state_->add(url, path, {std::move(done), {}, std::move(failed), std::move(progress)});
}

Downloader::Id Downloader::toMemory(const std::string& url, std::function<void(std::vector<std::uint8_t> bytes)> done,
                                    Failure failed, Progress progress) {
    return state_->add(url, {}, {{}, std::move(done), std::move(failed), std::move(progress)});
}

void Downloader::cancel(Id id) {
    // Erasing the receiver silences the callbacks at once, even for a result already posted. The
    // network thread is told only if there was one, so cancelling twice or after the end does
    // nothing.
    if (state_->receivers.erase(id)) transfers().run([state = state_.get(), id] { state->cancel(id); });
}

Downloader& downloader() {
    // Stays until the network thread has ended, which may still use it.
    static Downloader& downloader = *new Downloader;
    return downloader;
}

} // namespace engine
