// art LIBRARY.art PACKAGE: makes the asset library of that name.

#include "library.h"

#include <filesystem>
#include <iostream>

int main(int count, char** words)
{
    if (count != 3) {
        std::cerr << "art LIBRARY.art PACKAGE\n";
        return 1;
    }
    try {
        const std::filesystem::path path = words[1];
        Script script;
        script.read(path.string());
        Library(path.stem().string(), script, path.parent_path().string()).write(words[2]);
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
