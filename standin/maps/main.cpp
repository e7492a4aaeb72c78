// maps FOLDER PACKAGE...: makes the map files of all packages from the levels in FOLDER. A level with a fault ends it.

#include "walk.h"

#include <filesystem>
#include <fstream>
#include <iostream>

int main(int count, char** words)
{
    if (count < 3) {
        std::cerr << "maps FOLDER PACKAGE...\n";
        return 1;
    }
    const std::filesystem::path folder = words[1];
    int faults = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder / "levels"))
        try {
            const Level level((folder / "legend.txt").string(), file.path().string());
            const MapFile map(level);
            for (const std::string& fault : Walk(level, map).faults()) {
                std::cerr << fault << "\n";
                ++faults;
            }
            for (int index = 2; index < count; ++index) {
                const std::filesystem::path target = std::filesystem::path(words[index]) / "assets/MapDatas";
                std::filesystem::create_directories(target);
                std::ofstream(target / ("mapdata" + std::to_string(level.id) + ".json")) << writeJson(map.record);
            }
        } catch (const std::exception& error) {
            std::cerr << file.path().string() << ": " << error.what() << "\n";
            ++faults;
        }
    return faults > 0;
}
