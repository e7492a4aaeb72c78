// A started runtime, and what it told its log.

#pragma once

#include "object/console.h"
#include "object/statics.h"
#include "script/parser/Script.h"

#include <gtest/gtest.h>

class Scripts : public testing::Test {
protected:
    Scripts()
    {
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
        Script::init();
    }
    ~Scripts() override { Statics::reset(Lifetime::Run); }

    bool hasLogged(std::string_view text) const { return log.find(text) != log.npos; }

    // What `body` gives as the method of a fresh object.
    static Value run(const std::string& body, const std::string& members = "")
    {
        Script::LoadFromString("class Case { " + members + " function run() { " + body + " } }");
        return Value(Script::New("Case")).call("run", {});
    }

    std::string log;
};
