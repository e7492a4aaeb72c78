#include "drive/prompt.h"
#include "object/numbers.h"
#include "object/random.h"

#include <algorithm>
#include <iostream>
#include <optional>
#include <unistd.h>

int main(int count, char** words)
{
    std::vector<std::string> arguments(words + 1, words + count);
    if (!arguments.empty() && (arguments[0] == "--help" || arguments[0] == "-h")) {
        std::cout << Drive::help;
        return 0;
    }
    try {
        std::optional<double> random;
        if (const auto option = std::ranges::find(arguments, "--random"); option != arguments.end()) {
            random = option + 1 != arguments.end() ? stringToNumber(option[1]) : -1;
            if (!(*random >= 0 && *random < 1))
                throw Error("--random needs a number from 0 to 1");
            arguments.erase(option, option + 2);
        }
        const Drive::Options options = Drive::Options::take(arguments);
        if (arguments.size() > 1)
            throw Error("only one FILE can be run");
        Drive drive(options, std::cout);
        if (random)
            Random::always(*random);
        if (arguments.empty() && isatty(STDIN_FILENO)) {
            Prompt(drive, std::cout).run();
        } else if (arguments.empty()) {
            drive.run(std::cin);
        } else {
            drive.run(std::filesystem::path(arguments[0]));
        }
    } catch (const std::exception& error) {
        std::cerr << "drive: " << error.what() << "\n";
        return 1;
    }
}
