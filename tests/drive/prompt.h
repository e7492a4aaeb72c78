// `drive` on a terminal: its commands, and the script language for every other line.

#pragma once

#include "drive/drive.h"

class Prompt {
public:
    Prompt(Drive& drive, std::ostream& output) : m_drive(drive), m_output(output) { }

    void run(); // Runs until the end of the input.
    void take(const std::string& line);

    // Every way to go on with a name such as "Config.sta", the written part included.
    static std::vector<std::string> complete(const std::string& start);

private:
    Drive& m_drive;
    std::ostream& m_output;
};

// Data as JSON, objects and classes with all that can be reached of them.
std::string describe(const Value&);
