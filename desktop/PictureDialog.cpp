/*
 * Lets the player choose a picture in a dialog of the desktop, run as a program of its own. open()
 * starts zenity, or else kdialog, with its output in a pipe; read() looks into the pipe from time
 * to time and hands the path to the callback at its end.
 */
#include "desktop/PictureDialog.h"

#include "framework/QELDirector.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

extern char** environ;

namespace {

// Starts the program with its output in the pipe. 0 when there is none of that name.
pid_t start(std::vector<std::string> words, int output) {
    // These point into the strings of words, which must stay unchanged until the program is
    // started.
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
    pid_t program = 0;
    const int error = posix_spawnp(&program, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    return error == 0 ? program : 0;
}

} // namespace

bool PictureDialog::open(const std::string& folder, Chosen onChosen) {
    close();
    // Whoever waited for an earlier dialog is answered with an empty path.
    if (const Chosen before = std::exchange(onChosen_, nullptr)) before("");
    int ends[2];
    // Non-blocking, so that read() never holds up a frame. The program inherits the pipe only as
    // its standard output.
    if (::pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return false;
    for (const std::vector<std::string>& words :
         {std::vector<std::string>{"zenity", "--file-selection", "--title=选择图片", "--filename=" + folder + "/",
                                   "--file-filter=图片 | *.jpg *.jpeg *.png *.JPG *.JPEG *.PNG"},
          {"kdialog", "--getopenfilename", folder, "图片 (*.jpg *.jpeg *.png *.JPG *.JPEG *.PNG)"}})
        if (program_ == 0) program_ = start(words, ends[1]);
    ::close(ends[1]);
    output_ = ends[0];
    if (program_ == 0) {
        close();
        return false;
    }
    onChosen_ = std::move(onChosen);
    constexpr float Often = 0.1f;
    qel::QELDirector::getInstance()->schedule([this](float) { read(); }, Often, -1u, 0, self_);
    return true;
}

void PictureDialog::read() {
    char bytes[4096];
    const ssize_t count = ::read(output_, bytes, sizeof bytes);
    if (count > 0) path_.append(bytes, std::size_t(count));
    // More may follow, or nothing has come yet. Only a count of 0, the end of the output, or
    // another error goes on.
    if (count > 0 || (count < 0 && errno == EAGAIN)) return;
    // Without the line's end; empty when nothing was printed.
    const std::string path = path_.substr(0, path_.find('\n'));
    const Chosen onChosen = std::move(onChosen_);
    close();
    onChosen(path);
}

// waitpid() also clears away a program that has ended by itself. The fields are reset, so closing
// twice does no harm.
void PictureDialog::close() {
    self_.leave();
    if (program_ != 0) {
        ::kill(program_, SIGTERM);
        ::waitpid(program_, nullptr, 0);
        program_ = 0;
    }
    if (output_ >= 0) ::close(output_);
    output_ = -1;
    path_.clear();
}
