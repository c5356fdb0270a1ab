/*
 * Reads the command line by a table: each row names an option, gives its help and holds the
 * function that checks and stores its value. Options::read() looks up each word there and passes
 * on the one after it. The first word that fails ends the reading.
 */
#include "desktop/Options.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

struct OptionRow {
    const char* name;
    const char* value;
    const char* help;
    bool (*read)(Options& options, const char* value);
};

// "2.5" is taken, "2.5s" is not, since strtod stops before the end. The range test refuses NaN
// too.
bool readSeconds(Options& options, const char* value) {
    char* end = nullptr;
    options.after = std::strtod(value, &end);
    return end != value && *end == 0 && *options.after >= 0 && *options.after <= 3600;
}

// The %c is there to catch a rest: "800x600" fills two fields, "800x600a" three, and is refused.
bool readSize(Options& options, const char* value) {
    int width = 0;
    int height = 0;
    char more = 0;
    const bool two = std::sscanf(value, "%dx%d%c", &width, &height, &more) == 2;
    options.size = {float(width), float(height)};
    return two && width >= 64 && height >= 64 && width <= 8192 && height <= 8192;
}

constexpr OptionRow rows[] = {
    {"--layout", "FILE", "show this layout file", [](Options& o, const char* v) { return !(o.layout = v).empty(); }},
    {"--walk", "FOLDER", "walk through the hall without a window and write a picture of each screen",
     [](Options& o, const char* v) { return !(o.walk = v).empty(); }},
    {"--picture", "OUT.png", "draw without a window and write a picture",
     [](Options& o, const char* v) { return !(o.picture = v).empty(); }},
    {"--size", "WxH", "pixels of the window or picture (1334x750)", readSize},
    {"--after", "SECONDS", "take the picture, or close the window, after that time", readSeconds},
};

void printHelp(std::FILE* out) {
    std::fputs("cardhall: a card-game hall\n\n", out);
    for (const OptionRow& row : rows)
        std::fprintf(out, "  %-9s %-8s  %s\n", row.name, row.value, row.help);
    // Has no row, as it takes no value. Its text stands below the others: 2 + 9 + 1 + 8 + 2 = 22
    // characters in.
    std::fputs("  --help              this text\n", out);
}

} // namespace

std::optional<Options> Options::read(int count, char** arguments, int& exitCode) {
    Options options;
    exitCode = 0;
    for (int i = 1; i < count; ++i) {
        if (!std::strcmp(arguments[i], "--help")) {
            printHelp(stdout);
            return std::nullopt;
        }
        const OptionRow* found = nullptr;
        for (const OptionRow& row : rows)
            if (!std::strcmp(arguments[i], row.name)) found = &row;
        // An option without a value, as the last word, is refused like an unknown one. What a
        // reader has stored before refusing is dropped with the options.
        if (found && i + 1 < count && found->read(options, arguments[i + 1])) {
            ++i;
            continue;
        }
        std::fprintf(stderr, "cannot read the option %s\n\n", arguments[i]);
        printHelp(stderr);
        exitCode = 2;
        return std::nullopt;
    }
    return options;
}
