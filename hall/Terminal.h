// The terminal of the program that runs the hall: the codes that phones would receive, and what goes wrong.
//
// Nobody's round waits for whoever reads it. He may hold it with Ctrl-S, or leave a pipe that he has read from: a
// thread of its own writes the lines, the newest hundred wait for it, and when there are more of them the oldest
// complaint goes first. The program's end gives them a moment and no more. The terminal itself stays as it is, as the
// shell shares it.
#pragma once

#include <memory>
#include <string>

namespace hall {

class Terminal {
public:
    // Writes to these open files. From now on a pipe that nobody reads ends no program that has one of these.
    Terminal(int output, int errors);
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    // What somebody waits for, such as a phone code. Any thread may call these.
    void say(const std::string& line);
    // What whoever runs the hall has to know. To standard error.
    void warn(const std::string& line);
    // What strangers can cause, as often as they like: some of it each minute, and the number of the others.
    void complain(const std::string& line);

private:
    struct Lines; // the thread has them too, and may still be held up when the terminal is gone
    std::shared_ptr<Lines> lines_;
};

// The program's own.
Terminal& terminal();

} // namespace hall
