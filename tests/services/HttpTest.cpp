/*
 * Drives the HTTP client and the downloader against a rehearsal server and against raw peers that
 * reply wrongly or not at all. Sending returns before the answer is there, so the tests let frames
 * pass with frameUntil until callbacks have filled their local variables, and only then compare.
 * Besides the answers they check what the server recorded and which files remain on disk. A fault
 * is set before the request that is to meet it, and changed time limits are put back for the
 * requests that follow.
 */
#include "services/Peers.h"
#include "support/EngineTest.h"

#include "engine/core/Limits.h"
#include "engine/net/Downloader.h"
#include "engine/net/HttpClient.h"
#include "hall/Rehearsal.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sstream>
#include <zlib.h>

using engine::downloader;
using engine::http;
using engine::HttpRequest;
using engine::HttpResponse;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class HttpTest : public EngineTest {
protected:
    // Each path answers with its own name, so a body tells which request it belongs to.
    HttpTest() {
        server.start();
        for (const char* path : {"/a", "/b", "/c"})
            server.answer(path, [](const hall::Request& request) { return hall::Reply{200, request.path}; });
    }

    HttpResponse ask(const std::string& url, HttpRequest::Method method = HttpRequest::Method::Get,
                     const std::string& body = {}) {
        // Empty means that no answer has come yet, which an answer with status -1 or an empty body
        // could not be told from otherwise.
        std::optional<HttpResponse> answer;
        http().send({method, url, body, {}}, [&](const HttpResponse& response) { answer = response; });
        EXPECT_TRUE(frameUntil([&] { return answer.has_value(); })) << url;
        return answer.value_or(HttpResponse());
    }

    std::string content(const std::string& file) const {
        std::stringstream text;
        text << std::ifstream(folder() / file).rdbuf();
        return text.str();
    }

    hall::Rehearsal server;
};

// Downloads end as "done", or with the code of their failure.
class DownloadTest : public HttpTest {
protected:
    // Returns "done" only if the file reported is the one asked for; otherwise the other path is
    // returned, which makes the comparison in the test fail visibly.
    std::string download(const std::string& url, const std::string& path) {
        std::string end;
        downloader().toFile(
            url, path, [&](const std::string& file) { end = file == path ? "done" : file; },
            [&](const engine::DownloadError& error) { end = std::to_string(error.code); });
        EXPECT_TRUE(frameUntil([&] { return !end.empty(); })) << url;
        return end;
    }

    // Counts what lies directly in the test's folder, not what lies deeper.
    auto filesLeft() const { return std::distance(std::filesystem::directory_iterator(folder()), {}); }
};

} // namespace

TEST_F(HttpTest, BodiesAreSentAsGiven) {
    using Method = HttpRequest::Method;
    // The length is given because the text has a zero byte inside. Eight characters, the zero, the
    // newline and three UTF-8 bytes make 13; the 14th is the literal's closing zero, which must
    // arrive too.
    const std::string body("a=%&b=+ \0\n牌", 14);
    const std::pair<Method, std::string> cases[] = {
        {Method::Post, "POST"}, {Method::Put, "PUT"}, {Method::Delete, "DELETE"}};
    for (const auto& [method, name] : cases) {
        EXPECT_EQ(ask(server.url() + "/a", method, body).body, "/a");
        EXPECT_EQ(server.requests().back().method, name);
        EXPECT_EQ(server.requests().back().body, body);
    }
}

// Reads may overtake everything, while a change waits for the change sent before it. Five requests
// are sent in all, and the order of their answers shows who waited for whom.
TEST_F(HttpTest, ASlowAnswerHoldsUpOnlyTheChangesAfterAChange) {
    std::vector<std::string> answers;
    const auto send = [&](HttpRequest::Method method, const std::string& path) {
        http().send({method, server.url() + path, {}, {}},
                    [&](const HttpResponse& response) { answers.push_back(response.body); });
    };
    server.misbehave("/a", hall::Fault::late(60));
    send(HttpRequest::Method::Get, "/a");
    send(HttpRequest::Method::Post, "/b");
    // The GET for /a is held back, yet the POST sent after it is answered: the first answer is
    // "/b".
    ASSERT_TRUE(frameUntil([&] { return answers.size() == 1; }));

    server.misbehave("/c", hall::Fault::late(60));
    send(HttpRequest::Method::Post, "/c");
    send(HttpRequest::Method::Put, "/b");
    send(HttpRequest::Method::Get, "/b");
    // The second answer can only be that of the GET, since the PUT has to wait for the POST to /c.
    // The server has therefore seen /b twice, as POST and as GET, and no PUT yet.
    ASSERT_TRUE(frameUntil([&] { return answers.size() == 2; }));
    EXPECT_THAT(answers, ElementsAre("/b", "/b"));
    EXPECT_EQ(server.requests("/b").size(), 2u);
    EXPECT_EQ(server.requests("/b").back().method, "GET");
    // Stopping the server ends the three requests still open: GET /a, POST /c and PUT /b. Their
    // callbacks write into the local vector, so all of them have to be heard before it goes.
    server.stop();
    ASSERT_TRUE(frameUntil([&] { return answers.size() == 5; }));
}

TEST_F(HttpTest, NobodyHearsTheOldAfterTheNew) {
    std::string score = "old";
    std::vector<std::string> answers;
    server.answer("/score", [&](const hall::Request&) { return hall::Reply{200, score}; });
    const auto keep = [&](const HttpResponse& response) { answers.push_back(response.body); };
    server.misbehave("/score", hall::Fault::late(60));
    http().send({HttpRequest::Method::Get, server.url() + "/score", {}, {}}, keep);
    // The first request has to be at the server before the score changes and the second is sent;
    // otherwise the delay might not hit the older one.
    ASSERT_TRUE(frameUntil([&] { return server.requests("/score").size() == 1; }));
    score = "new";
    http().send({HttpRequest::Method::Get, server.url() + "/score", {}, {}}, keep);
    ASSERT_TRUE(frameUntil([&] { return answers.size() == 2; }));
    // The first caller gets the newer body as well, instead of its own late one.
    EXPECT_THAT(answers, ElementsAre("new", "new"));
}

TEST_F(HttpTest, NoServerKeepsARequestForEverOrFillsTheMemory) {
    // One byte more than the limit allows, packed into a buffer of 1 MiB. Zeros shrink to about a
    // thousandth, so the reply is small on the wire and passes the limit only while it is
    // unpacked.
    std::string packed(1 << 20, '\0');
    std::string zeros(engine::limits::ReplyBytes + 1, '\0');
    z_stream stream{};
    // The 31 is the largest window, 15, plus 16, which makes zlib write a gzip header and trailer
    // instead of its own.
    deflateInit2(&stream, 9, Z_DEFLATED, 31, 9, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(zeros.data());
    stream.avail_in = uInt(zeros.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    ASSERT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    RawPeer bomb("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: " + std::to_string(packed.size()) +
                     "\r\n\r\n" + packed,
                 RawPeer::Then::HangUp);
    const HttpResponse refused = ask(bomb.address("http"));
    EXPECT_EQ(refused.status, -1);
    EXPECT_EQ(refused.body, "");

    // Without a Content-Length the body lasts until the connection closes, which this peer does
    // not do. Only the limit on the whole request can end it.
    RawPeer endless("HTTP/1.1 200 OK\r\n\r\n", RawPeer::Then::StaySilent);
    http().setTimeLimit(0.3); // long before its silence would count
    EXPECT_EQ(ask(endless.address("http")).status, -1);
    http().setTimeLimit(60);
}

TEST_F(HttpTest, AnUploadMayTakeLongerThanOtherRequests) {
    http().enableCookies();
    ask(server.url() + "/rest/user2/login/guest", HttpRequest::Method::Post);
    // The answer takes 0.5 seconds and the limit below is 0.3, so an ordinary request would end
    // with -1.
    server.misbehave("/FileUpload", hall::Fault::late(0.5));
    http().setTimeLimit(0.3);
    // Zero stands for "not answered yet"; a failure would set -1 and end the wait just the same.
    int status = 0;
    // The last field, left out in the other requests here, marks this one as an upload.
    http().send({HttpRequest::Method::Post, server.url() + "/FileUpload", std::string(100000, 'x'), {}, true},
                [&](const HttpResponse& response) { status = response.status; });
    EXPECT_TRUE(frameUntil([&] { return status != 0; }));
    EXPECT_EQ(status, 415) << "it is no picture";
    http().setTimeLimit(60);
}

TEST_F(HttpTest, OnlyQuestionsFollowToAnotherAddress) {
    // A 307 asks for the same method and body at the new address. Two peers give the same reply
    // because each serves a single connection.
    const std::string moved = "HTTP/1.1 307 Moved\r\nContent-Length: 0\r\nLocation: " + server.url() + "/a\r\n\r\n";
    RawPeer page(moved, RawPeer::Then::HangUp), form(moved, RawPeer::Then::HangUp);
    EXPECT_EQ(ask(page.address("http")).body, "/a");
    // The POST ends with the 307 itself, so its body is not passed on. The single request counted
    // for /a is the GET before it.
    EXPECT_EQ(ask(form.address("http"), HttpRequest::Method::Post, "password=1").status, 307);
    EXPECT_EQ(server.requests("/a").size(), 1u);
}

TEST_F(HttpTest, WithoutAWholeAnswerTheStatusIsMinusOne) {
    using Then = RawPeer::Then;
    // Keeps the wait short for the peers that stay silent from the start or after half a body.
    http().setReadTimeout(1);
    RawPeer nonsense("what?\n", Then::HangUp), silent("", Then::StaySilent), gone("", Then::HangUp);
    RawPeer stuck("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf", Then::StaySilent);
    RawPeer thief("HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n", Then::HangUp);
    SecurePeer stranger;
    server.misbehave("/a", hall::Fault::cut());
    // No connection, a reply cut short, no HTTP, silence, a hang-up, a missing rest, a redirect to
    // a file, an unknown certificate, and three addresses that are not HTTP at all: the caller
    // sees the same kind of failure for each.
    const std::string urls[] = {"http://127.0.0.1:1/",
                                server.url() + "/a",
                                nonsense.address("http"),
                                silent.address("http"),
                                gone.address("http"),
                                stuck.address("http"),
                                thief.address("http"),
                                stranger.address("https"),
                                "file:///etc/passwd",
                                "/rest/without/a/host",
                                ""};
    // All are sent before any is awaited, so the silent peers cost their timeout together. The
    // callbacks may refer to url after the loop, because it names an element of the array.
    std::size_t answers = 0;
    for (const std::string& url : urls)
        http().send({HttpRequest::Method::Get, url, {}, {}}, [&](const HttpResponse& response) {
            EXPECT_EQ(response.status, -1) << url;
            EXPECT_EQ(response.body, "") << url;
            EXPECT_NE(response.error, "") << url;
            ++answers;
        });
    ASSERT_TRUE(frameUntil([&] { return answers == std::size(urls); }));
    http().setReadTimeout(20);
    // A refusal is a whole answer, so its own status comes through and not -1.
    server.misbehave("/a", hall::Fault::refuse(403));
    EXPECT_EQ(ask(server.url() + "/a").status, 403);
}

TEST_F(HttpTest, CookiesOutliveTheProgramUntilTheyAreCleared) {
    server.answer("/login", [](const hall::Request&) {
        return hall::Reply{200, "", "text/plain", "SESSION=s3cret; Path=/; HttpOnly"};
    });
    // Asks for /a and returns the session cookie that the server saw with it, which shows what the
    // client really sends.
    const auto session = [this] {
        ask(server.url() + "/a");
        const auto cookies = server.requests("/a").back().cookies;
        return cookies.contains("SESSION") ? cookies.at("SESSION") : "none";
    };
    http().enableCookies();
    EXPECT_EQ(session(), "none");
    ask(server.url() + "/login", HttpRequest::Method::Post);
    EXPECT_EQ(session(), "s3cret");
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(folder() / "cookies").permissions(), perms::owner_read | perms::owner_write);

    // Another file starts with no cookies. Going back to the first one brings the session back, so
    // it must have been kept there.
    http().enableCookies((folder() / "other").string()); // somebody else's
    EXPECT_EQ(session(), "none");
    http().enableCookies(); // as at the next start
    EXPECT_EQ(session(), "s3cret");

    // The request before still carries the session; that is how one signs out.
    http().send({HttpRequest::Method::Post, server.url() + "/b", {}, {}}, {});
    // Called straight after send, with no frame in between: the request has to have its cookies by
    // then, and clearing must not take them away.
    http().clearCookies();
    EXPECT_EQ(session(), "none");
    EXPECT_EQ(server.requests("/b").back().cookies["SESSION"], "s3cret");
    // Clearing empties the file as well, or the session would return at the next start.
    EXPECT_EQ(content("cookies"), "");
}

TEST_F(DownloadTest, OnlyAWholeFileTakesThePlace) {
    // The folder "new" does not exist yet; the download has to create it.
    const std::string path = (folder() / "new/picture.png").string();
    EXPECT_EQ(download(server.url() + "/a", path), "done");
    EXPECT_EQ(content("new/picture.png"), "/a");

    RawPeer moved("HTTP/1.1 302 Found\r\nLocation: " + server.url() + "/b\r\nContent-Length: 0\r\n\r\n",
                  RawPeer::Then::HangUp);
    EXPECT_EQ(download(moved.address("http"), path), "done");
    EXPECT_EQ(content("new/picture.png"), "/b");

    server.misbehave("/a", hall::Fault::refuse(404));
    EXPECT_EQ(download(server.url() + "/a", path), "404");
    server.misbehave("/a", hall::Fault::cut());
    EXPECT_EQ(download(server.url() + "/a", path), "-1");
    // Here a file stands where a folder is needed. The code -2 tells this local failure from -1
    // for a broken transfer and from the server's own status, such as 404.
    EXPECT_EQ(download(server.url() + "/a", path + "/below/a/file.png"), "-2");
    // Three failures later the last whole download is still in place, with nothing beside it.
    EXPECT_EQ(content("new/picture.png"), "/b");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder() / "new"), {}), 1) << "a part was left behind";
}

TEST_F(DownloadTest, ManyFilesComeAtOnceAndCancelledOnesAreSilent) {
    const std::string large(3'000'000, 'x');
    server.answer("/large", [large](const hall::Request&) { return hall::Reply{200, large}; });
    std::int64_t latest = 0;
    int done = 0;
    // Adds one for a download of full length and nothing for a shorter one, so a truncated file
    // would keep the count below 21.
    const auto count = [&](std::vector<std::uint8_t> bytes) { done += bytes.size() == large.size(); };
    const auto progress = [&](std::int64_t received, std::int64_t total) {
        // Progress has to grow with every call, with the full size known from the first one on.
        EXPECT_GT(received, latest);
        EXPECT_EQ(total, std::int64_t(large.size()));
        latest = received;
    };
    downloader().toMemory(server.url() + "/large", count, {}, progress);
    RawPeer silent("", RawPeer::Then::StaySilent);
    // Takes any argument, so it serves as the callback for success and for failure alike.
    const auto never = [](auto&&) { ADD_FAILURE() << "it was cancelled"; };
    const auto running = downloader().toFile(silent.address("http"), (folder() / "x").string(), never, never);
    for (int i = 0; i < 20; ++i)
        downloader().toMemory(server.url() + "/large", count);
    const auto waiting = downloader().toMemory(server.url() + "/large", never, never);
    downloader().cancel(waiting);
    // One download with progress and the twenty from the loop; the cancelled one must not count.
    ASSERT_TRUE(frameUntil([&] { return done == 21; }));
    EXPECT_EQ(latest, std::int64_t(large.size()));
    downloader().cancel(running);
    // Cancelling the download to a file must also remove what it had begun on disk.
    ASSERT_TRUE(frameUntil([&] { return filesLeft() == 0; }));
}
