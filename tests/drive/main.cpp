#include "drive/prompt.h"

#include <fstream>
#include <iostream>
#include <unistd.h>

int main(int count, char** words)
{
    std::vector<std::string> arguments(words + 1, words + count);
    if (!arguments.empty() && (arguments[0] == "--help" || arguments[0] == "-h")) {
        std::cout << Drive::help;
        return 0;
    }
    try {
        const Drive::Options options = Drive::Options::take(arguments);
        if (arguments.size() > 1)
            throw Error("only one FILE can be run");
        Drive drive(options, std::cout);
        if (arguments.empty() && isatty(STDIN_FILENO)) {
            Prompt(drive, std::cout).run();
        } else if (arguments.empty()) {
            drive.run(std::cin);
        } else {
            std::ifstream file(arguments[0]);
            if (!file)
                throw Error(arguments[0] + " can't be read");
            drive.run(file);
        }
    } catch (const std::exception& error) {
        std::cerr << "drive: " << error.what() << "\n";
        return 1;
    }
}
