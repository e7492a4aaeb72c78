// A test of tables: each begins with none made, and sees what they log.

#pragma once

#include "StaticDatas/Table.h"
#include "shell/Config.h"

#include <gtest/gtest.h>

class Tables : public testing::Test {
protected:
    Tables()
    {
        Config::FunLog = [this](const Text& line) { log.push_back(line.string()); };
    }
    ~Tables() override { Statics::reset(Lifetime::Run); }

    std::vector<std::string> takeLog() { return std::exchange(log, {}); }

    std::vector<std::string> log;
};

using Lines = std::vector<std::string>;
