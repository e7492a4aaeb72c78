// art LIBRARY.art PACKAGE MADE [SHARE]: makes the asset library of that name. The file MADE then stands for it, and
// MADE.d tells the build what it was made of. With a SHARE of 0.25 a picture has a quarter of the pixels on each side.

#include "library.h"

#include <filesystem>
#include <fstream>
#include <iostream>

int main(int count, char** words)
{
    if (count != 4 && count != 5) {
        std::cerr << "art LIBRARY.art PACKAGE MADE [SHARE]\n";
        return 1;
    }
    try {
        const std::filesystem::path path = words[1];
        Script script;
        script.read(path.string());
        const double share = count == 5 ? std::stod(words[4]) : 1;
        Library(path.stem().string(), script, path.parent_path().string(), share).write(words[2]);
        const std::string made = words[3];
        std::ofstream sources(made + ".d");
        sources << made << ":";
        for (const std::string& file : script.files)
            sources << " " << file;
        for (const Statement& statement : script.statements)
            if (statement.words[0] == "particle")
                sources << " " << (path.parent_path() / statement.word(3)).string();
        sources << "\n";
        std::ofstream(made) << "";
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
