/*
 * Uses files, settings and secrets through the engine and then looks at the bytes, modes and
 * leftovers on disk in the test's own folder. A crash is played by a forked child that kills
 * itself, after which the parent reads what it left. Setting the writable path stands for the next
 * start of the program: it makes the stores turn to that folder and clears away parts whose writer
 * is dead.
 */
#include "support/EngineTest.h"

#include "engine/store/PartFile.h"
#include "engine/store/Secrets.h"
#include "engine/store/Settings.h"

#include <fstream>
#include <sstream>
#include <sys/wait.h>

using engine::files;
using engine::secrets;
using engine::settings;

namespace {

class StoresTest : public EngineTest {
protected:
    // Does something in a process of its own, which is then killed without any clean-up.
    void inKilledProcess(const std::function<void()>& work) {
        // The child has a copy of the test and must never return into it. SIGKILL skips
        // destructors and exit handlers, so only what has already reached the system survives.
        const pid_t child = ::fork();
        if (child == 0) {
            work();
            ::kill(::getpid(), SIGKILL);
        }
        int status = 0;
        ::waitpid(child, &status, 0);
        // A child that ended in the ordinary way would make the test meaningless, so it has to
        // have died by a signal.
        ASSERT_TRUE(WIFSIGNALED(status));
    }

    // Writes past the engine, creating the folders on the way and replacing what was there. The
    // stream closes at the end of its statement, so the text can be read at once.
    void put(const std::string& path, const std::string& text) const {
        std::filesystem::create_directories((folder() / path).parent_path());
        std::ofstream(folder() / path) << text;
    }

    std::string raw(const std::string& path) const {
        std::stringstream text;
        text << std::ifstream(folder() / path).rdbuf();
        return text.str();
    }

    auto mode(const std::string& path) const {
        return std::filesystem::status(folder() / path).permissions() & std::filesystem::perms::all;
    }

    static constexpr auto OwnerOnly = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;
};

} // namespace

TEST_F(StoresTest, FilesAreFoundInTheOrderOfTheSearchPaths) {
    put("root/app/a.txt", "app");
    put("root/main/a.txt", "main");
    put("root/main/b.txt", "b");
    files().setRoot((folder() / "root").string());
    // A search path may end with a slash or not. Both folders have an a.txt, and the one named
    // first wins.
    files().setSearchPaths({"app", "main/"});
    EXPECT_EQ(files().readText("a.txt"), "app");
    EXPECT_EQ(files().readText("b.txt"), "b");
    EXPECT_EQ(files().find("main"), ""); // a folder is no file
    EXPECT_EQ(files().readText("missing.txt"), "");

    // An absolute path is taken as it is and not put below the root.
    files().setSearchPaths({(folder() / "root/main").string()});
    EXPECT_EQ(files().readText("a.txt"), "main");
}

TEST_F(StoresTest, OnlyFilesInsideTheOwnFoldersAreOwn) {
    put("root/a.txt", "a");
    // This folder's name begins with "root" too, so comparing the beginnings of paths as mere text
    // would take it for the inside. The link below lies inside but leads out.
    put("root-of-others/a.txt", "a");
    put("outside.txt", "x");
    std::filesystem::create_symlink(folder() / "outside.txt", folder() / "root/link.txt");
    files().setRoot((folder() / "root").string());
    files().setSearchPaths({""});
    files().setWritablePath((folder() / "writable").string());
    ASSERT_TRUE(files().write("saved/picture.png", "bytes"));

    EXPECT_TRUE(files().isOwn("a.txt"));
    EXPECT_TRUE(files().isOwn(files().writablePath() + "saved/picture.png"));
    for (const char* file : {"../outside.txt", "link.txt", "../root-of-others/a.txt", "/etc/passwd", "missing.txt"})
        EXPECT_FALSE(files().isOwn(file)) << file;
}

TEST_F(StoresTest, FilesAreWrittenWholeOrNotAtAll) {
    ASSERT_TRUE(files().write("a.txt", "old"));
    ASSERT_TRUE(files().write("a.txt", "new"));
    EXPECT_EQ(raw("a.txt"), "new");
    EXPECT_FALSE(files().write("a.txt/b.txt", "below a file"));
    // The inner folder keeps "folder" from being empty, so nothing can simply take its place.
    std::filesystem::create_directories(folder() / "folder/full");
    EXPECT_FALSE(files().write("folder", "in place of a folder"));
    // The two are a.txt and the folder; neither failed write may leave its part.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder()), {}), 2) << "something was left behind";

    const std::string before = files().writablePath();
    for (const char* refused : {"with blank", "a.txt"})
        EXPECT_FALSE(files().setWritablePath((folder() / refused).string())) << refused;
    // A refused path changes nothing: the one before stays in use.
    EXPECT_EQ(files().writablePath(), before);
}

TEST_F(StoresTest, AKilledProgramLeavesNothingForEver) {
    const auto count = [this] { return std::distance(std::filesystem::recursive_directory_iterator(folder()), {}); };
    std::filesystem::create_directories(folder() / "cache");
    inKilledProcess([&] {
        // Killed inside the block, because returning from it would destroy the part in the
        // ordinary way and clean up.
        engine::PartFile part((folder() / "cache/picture.png").string(), 0600);
        part.write("half");
        ::kill(::getpid(), SIGKILL);
    });
    engine::PartFile ours((folder() / "cache/picture.png").string(), 0600);
    // The folder "cache", the dead child's part and our own: two writers of the same target do not
    // share a part.
    EXPECT_EQ(count(), 3);
    files().setWritablePath(folder().string()); // as at the next start
    // Only the dead child's part has gone. Ours belongs to a running process and must still be
    // able to finish.
    EXPECT_EQ(count(), 2);
    EXPECT_TRUE(ours.write("whole") && ours.finish());
    EXPECT_EQ(raw("cache/picture.png"), "whole");
}

TEST_F(StoresTest, TheWritableFolderIsForThisUserAlone) {
    // Neither folder exists yet, and the inner one must come out with rights for its owner alone.
    files().setWritablePath((folder() / "new/hall/").string());
    EXPECT_EQ(mode("new/hall"), std::filesystem::perms::owner_all);
}

TEST_F(StoresTest, TheJournalOfTheSettingsStaysSmall) {
    for (int i = 0; i < 3000; ++i)
        settings().setInt("volume", i);
    // SQLite appends each change to this file beside the database. Its bound of 5 MiB must hold
    // through 3000 separate writes.
    EXPECT_LT(std::filesystem::file_size(folder() / "settings.db-wal"), 5u << 20);
}

TEST_F(StoresTest, SettingsReadBackAsAnyType) {
    // Each row writes the same key and says how it reads as each type. Text gives the number it
    // begins with, so "12.75 points" is 12 or 12.75; 1e12 as an int stops at 2147483647; and 0.1f
    // comes back as 0.1, not as the longer double nearest to the float.
    const struct {
        std::function<void()> write;
        bool asBool;
        int asInt;
        double asDouble;
        const char* asText;
    } cases[] = {
        {[] { settings().setString("k", "12"); }, true, 12, 12, "12"},
        {[] { settings().setString("k", "12.75 points"); }, true, 12, 12.75, "12.75 points"},
        {[] { settings().setString("k", "true"); }, true, 1, 1, "true"},
        {[] { settings().setString("k", "牌"); }, false, 0, 0, "牌"},
        {[] { settings().setString("k", ""); }, false, 0, 0, ""},
        {[] { settings().setBool("k", true); }, true, 1, 1, "1"},
        {[] { settings().setInt("k", -2147483647 - 1); }, true, -2147483647 - 1, -2147483648., "-2147483648"},
        {[] { settings().setFloat("k", 0.1f); }, true, 0, 0.1, "0.1"},
        {[] { settings().setDouble("k", 1e12); }, true, 2147483647, 1e12, "1e+12"},
    };
    for (const auto& value : cases) {
        value.write();
        SCOPED_TRACE(value.asText);
        EXPECT_TRUE(settings().has("k"));
        // The default is the opposite of what is expected, and 7 is in no row, so falling back to
        // a default cannot pass for reading the value.
        EXPECT_EQ(settings().getBool("k", !value.asBool), value.asBool);
        EXPECT_EQ(settings().getInt("k", 7), value.asInt);
        EXPECT_EQ(settings().getDouble("k", 7), value.asDouble);
        EXPECT_EQ(settings().getString("k", "7"), value.asText);
    }
    settings().remove("k");
    EXPECT_FALSE(settings().has("k"));
    EXPECT_EQ(settings().getInt("k", 7), 7);
}

TEST_F(StoresTest, WritesOutliveAProgramThatIsKilled) {
    // The child does all the writing. The parent reads only after its death, so the values have to
    // come from the disk.
    inKilledProcess([] {
        for (int i = 0; i < 100; ++i)
            settings().setInt("volume", i);
        settings().setInt("gone", 1);
        settings().remove("gone");
        secrets().set("password", "old");
        // A newline and colons inside the value must not be mistaken for the store's own marks.
        secrets().set("password", "a secret\n:3:");
        secrets().set("guest", "me");
    });
    EXPECT_EQ(settings().getInt("volume"), 99);
    EXPECT_FALSE(settings().has("gone"));
    EXPECT_EQ(secrets().get("password"), "a secret\n:3:");
    EXPECT_EQ(secrets().get("guest"), "me");
}

TEST_F(StoresTest, SettingsStartAnewWhenTheirFileIsDamaged) {
    // Put there before the first use of the settings, which then find a file that is no database.
    put("settings.db", std::string(5000, 'x'));
    settings().setInt("volume", 4);
    // Going elsewhere and back makes the settings open their file again, so the 4 is read from the
    // new database and not from memory.
    files().setWritablePath((folder() / "elsewhere").string());
    EXPECT_FALSE(settings().has("volume"));
    files().setWritablePath(folder().string());
    EXPECT_EQ(settings().getInt("volume"), 4);
    // The damaged file is set aside under another name with its bytes unchanged.
    EXPECT_EQ(raw("settings.db.damaged"), std::string(5000, 'x'));
}

TEST_F(StoresTest, SecretsAreUnreadableToOthers) {
    secrets().set("password", "correct horse");
    EXPECT_EQ(raw("secrets").find("correct"), std::string::npos);
    // The names are hidden as well as the values.
    EXPECT_EQ(raw("secrets").find("password"), std::string::npos);
    EXPECT_EQ(mode("secrets"), OwnerOnly);
    EXPECT_EQ(mode("secrets.key"), OwnerOnly);

    std::string changed = raw("secrets");
    // Flips a single bit in the middle. The store has to notice it and give nothing, rather than a
    // garbled password.
    changed[changed.size() / 2] ^= 1;
    put("secrets", changed);
    EXPECT_EQ(secrets().get("password"), "");
    // A damaged file does not block the store: the next write makes it usable again.
    secrets().set("password", "battery");
    EXPECT_EQ(secrets().get("password"), "battery");
    secrets().remove("password");
    EXPECT_EQ(secrets().get("password"), "");
}
