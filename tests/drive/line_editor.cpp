#include "drive/line_editor.h"

#ifdef HAS_EDITLINE

#include <clocale>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

#include <editline/readline.h> // The last header, since it has a type called Function.

static Complete complete;

static char** offer(const char* start, int, int)
{
    static std::vector<std::string> ways;
    ways = complete(start);
    rl_attempted_completion_over = 1; // No file names.
    rl_completion_append_character = 0;
    return rl_completion_matches(start, [](const char*, int index) -> char* {
        return index < static_cast<int>(ways.size()) ? strdup(ways[index].c_str()) : nullptr;
    });
}

std::optional<std::string> readLine(const char* prompt, Complete ways)
{
    if (!std::exchange(complete, ways)) {
        std::setlocale(LC_CTYPE, "C.UTF-8");
        rl_initialize();
        rl_attempted_completion_function = offer;
        rl_completer_word_break_characters = const_cast<char*>(" \t\n()[]{}=+-*/%&|!<>,;\"'");
    }
    const std::unique_ptr<char, void (*)(void*)> line(readline(prompt), std::free);
    if (!line)
        return std::nullopt;
    if (*line)
        add_history(line.get());
    return line.get();
}

#else

#include <iostream>

std::optional<std::string> readLine(const char* prompt, Complete)
{
    std::cout << prompt << std::flush;
    std::string line;
    return std::getline(std::cin, line) ? std::optional(line) : std::nullopt;
}

#endif
