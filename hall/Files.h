// What players upload: pictures for chats, posts and avatars, and voices. They are files in a folder beside the store,
// under names that the hall makes up and nobody can guess: who has been told a name may see what it stands for.
//
// Pictures take their time. Any thread may ask for them, several at once, and none should hold up the hall meanwhile:
// see Reply::work.
#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace hall {

class Files {
public:
    // A photo of a phone passes, and so does a minute of a voice.
    static constexpr std::size_t Largest = std::size_t(8) << 20;
    static constexpr std::string_view Folder = "/upload/"; // in the paths that players tell each other

    Files() = default;
    ~Files(); // a hall in memory takes its files along
    Files(const Files&) = delete;

    // Keeps them in this folder from now on. Throws a StoreError when there can be none.
    void open(const std::filesystem::path& folder);

    // Returns "/upload/<name>", or "" for what is neither a picture that the game can show nor a voice.
    std::string keep(const std::string& bytes);
    // Whether a picture or a voice was uploaded that has this path now.
    bool hasPicture(const std::string& path);
    bool hasVoice(const std::string& path);
    // With its thumbnails.
    void removePicture(const std::string& path);

    // Of the picture of that name, at most that high; null when there is none. Plain words ("lake.jpg") are the names
    // of pictures that come with the game, for the posts of the house. What somebody still holds is not read once more:
    // it is there once, for however many.
    using Content = std::shared_ptr<const std::string>;
    Content thumbnail(const std::string& name, int height);
    Content voice(const std::string& name);

private:
    std::filesystem::path folder();
    void use(const std::filesystem::path& folder);
    bool has(const std::string& path, std::string_view ending);

    Content share(const std::filesystem::path& file);

    std::mutex mutex_; // of all that follows
    std::map<std::filesystem::path, std::weak_ptr<const std::string>> held_;
    std::filesystem::path folder_;
    bool isForOneRun_ = false;
};

} // namespace hall
