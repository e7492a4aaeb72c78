// world_tables FOLDER PACKAGE...: makes the tables of the server inside the program from the texts in FOLDER.

#include "object/class.h"
#include "object/json.h"
#include "object/serial.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

namespace fs = std::filesystem;

// Between the levels that the text gives, each number grows evenly.
static Value withAllLevels(const Value& given)
{
    const Ref<Map> all = record();
    const Ref<List> levels = given.object()->keys();
    for (int index = 0; index + 1 < levels->length(); ++index) {
        const int from = levels->at(index).integer(), to = levels->at(index + 1).integer();
        const Value first = given[from][0], last = given[to][0];
        for (int level = from; level <= to; ++level) {
            const Ref<Map> row = record();
            for (const auto& [column, number] : *first.as<Map>()) {
                const double step = (last[column].number() - number.number()) / (to - from);
                row->set(column, std::round(number.number() + step * (level - from)));
            }
            all->set(level, list({ row }));
        }
    }
    return all;
}

static Value read(const fs::path& path)
{
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    const Value table = parseJson(text.str());
    if (path.stem() == "renwushujubiao")
        for (const auto& [job, levels] : *table.as<Map>())
            table.set(job, withAllLevels(levels));
    return table;
}

int main(int count, char** words)
{
    if (count < 3) {
        std::cerr << "world_tables FOLDER PACKAGE...\n";
        return 1;
    }
    const fs::path folder = words[1];
    for (const auto& file : fs::recursive_directory_iterator(folder)) {
        if (file.path().extension() != ".json")
            continue;
        try {
            const std::string bytes = serialize(read(file.path()));
            for (int index = 2; index < count; ++index) {
                fs::path target = words[index] / fs::path("res/vmserver") / fs::relative(file.path(), folder);
                fs::create_directories(target.parent_path());
                std::ofstream(target.replace_extension("jobj"), std::ios::binary) << bytes;
            }
        } catch (const std::exception& error) {
            std::cerr << file.path().string() << ": " << error.what() << "\n";
            return 1;
        }
    }
}
