/*
 * Finds the user's newest pictures in a folder and lets him choose one from a list. standard()
 * names the folder, and show() opens the layout with a Question as its user data, which onEnter()
 * reads back to fill the rows. The callback lives in onChosen_ until choose() or onExit() takes it
 * out, so it hears one answer, a path or "".
 */
#include "desktop/PictureFolder.h"

#include "framework/StringUtil.h"
#include "social/posts/PostPicture.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr std::size_t MostPictures = 40;
constexpr engine::Size ThumbnailSize{138, 92};

bool isPicture(const fs::path& file) {
    std::string ending = file.extension();
    std::transform(ending.begin(), ending.end(), ending.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return ending == ".jpg" || ending == ".jpeg" || ending == ".png";
}

// An unreadable folder gives an empty list, since errors go into `error` and nothing is thrown.
std::vector<std::string> newestPictures(const std::string& folder) {
    std::vector<std::pair<fs::file_time_type, std::string>> files;
    std::error_code error;
    for (fs::directory_iterator file(folder, error), end; !error && file != end; file.increment(error))
        if (isPicture(file->path())) files.emplace_back(file->last_write_time(error), file->path());
    // Sorting the reversed range puts the latest time first; files of the same time are ordered by
    // path, also descending.
    std::sort(files.rbegin(), files.rend());
    std::vector<std::string> paths;
    for (const auto& [time, path] : files)
        if (paths.size() < MostPictures) paths.push_back(path);
    return paths;
}

} // namespace

std::string PictureFolder::standard() {
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    std::ifstream folders((settings ? std::string(settings) : home + "/.config") + "/user-dirs.dirs");
    constexpr std::string_view Key = "XDG_PICTURES_DIR=\"";
    for (std::string line; std::getline(folders, line);) {
        if (!line.starts_with(Key)) continue;
        // The value runs from behind the opening quote to the last quote in the line:
        // XDG_PICTURES_DIR="$HOME/Bilder" gives $HOME/Bilder, and with HOME=/home/a the next line
        // makes it /home/a/Bilder.
        std::string folder = line.substr(Key.size(), line.rfind('"') - Key.size());
        if (folder.starts_with("$HOME")) folder = home + folder.substr(5);
        return folder;
    }
    return home + "/Pictures";
}

void PictureFolder::show(const std::string& folder, Chosen onChosen) {
    // When no window opens, the caller still gets his answer: "" further down, as if the list had
    // been closed.
    if (qel::QELDirector::getInstance()->openWindow("layout/picturefolder.qel", Question{folder, onChosen})) return;
    MessageController::tipRes("main", "desktop_no_choice"); // this look of the hall has no such list
    if (onChosen) onChosen("");
}

void PictureFolder::onEnter() {
    QELController::onEnter();
    const auto* question = owner()->userData<Question>();
    if (!question) return;
    onChosen_ = question->onChosen;
    pictures_.open(this, "listView", "layout/picturefolder_item.qel");
    pictures_.saysNothingHere = false; // but where they belong
    const std::vector<std::string> pictures = newestPictures(question->folder);
    reader->setLabelString("nothingHere", qel::StringUtil::fill(ui::text("desktop_no_pictures"), question->folder));
    reader->setNodeVisiable("nothingHere", pictures.empty());
    pictures_.show(pictures, [this](qel::QELReader* row, const std::string& file) {
        row->setLabelString("name", fs::path(file).filename());
        showLocalPicture(row->find<engine::Sprite>("picture"), file, ThumbnailSize);
        row->addClickEventListener("btn", [this, file] { choose(file); });
    });
}

void PictureFolder::onExit() {
    // Still set only when nothing was chosen. It is emptied before the call, so it cannot answer
    // twice.
    if (onChosen_) std::exchange(onChosen_, nullptr)("");
    QELController::onExit();
}

void PictureFolder::choose(const std::string& file) {
    // Taken out before the window goes, or onExit() would find it and report "" ahead of the
    // chosen file.
    const Chosen onChosen = std::exchange(onChosen_, nullptr);
    owner()->removeFromParent();
    if (onChosen) onChosen(file);
}
