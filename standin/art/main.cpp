// art FILE.art PACKAGE MADE: makes the asset library of that name or, from Sounds.art, the sounds. The file MADE then
// stands for it, and MADE.d tells the build what it was made of.

#include "library.h"
#include "sounds.h"

#include <filesystem>
#include <fstream>
#include <iostream>

int main(int count, char** words)
{
    if (count != 4) {
        std::cerr << "art FILE.art PACKAGE MADE\n";
        return 1;
    }
    try {
        const std::filesystem::path path = words[1];
        Script script;
        script.read(path.string());
        if (path.stem() == "Sounds")
            Sounds(script).write(words[2]);
        else
            Library(path.stem().string(), script, path.parent_path().string()).write(words[2]);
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
