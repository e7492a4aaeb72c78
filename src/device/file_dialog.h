// The system's dialog in which the player chooses a file.

#pragma once

#include <functional>
#include <optional>
#include <string>

struct FileChoice {
    std::string title;
    std::string kind; // What the player reads of the endings.
    std::string endings; // "*.jpg;*.png"
    std::string start; // Where the dialog opens; empty for any place.
};

// Gives the path in a later frame, or nothing. Set by a device that has such a dialog: SDL has none.
inline std::function<void(const FileChoice&, std::function<void(std::optional<std::string>)>)> openFileDialog;
