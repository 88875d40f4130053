/*
 * Gives tests a script state that reads its scripts through the fixture itself, with helpers that
 * turn a script expression into a C++ value or a failing statement into its error text.
 */
#pragma once

#include "script/Modules.h"
#include "script/State.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <sstream>

// A state whose files are texts of the test, and the base scripts.
struct ScriptTest : testing::Test, Script::Reader {
    std::map<std::string, std::string, std::less<>> files;
    std::unique_ptr<Script::State> state = std::make_unique<Script::State>(*this);
    // Owns the text of the last base script, since Read returns only a view; the next base script
    // overwrites it.
    std::string read;

    // The state goes before Sweep runs and while the reader it was given still exists.
    ~ScriptTest() override {
        state.reset();
        Engine::Objects::Sweep();
    }
    std::optional<std::string_view> Read(std::string_view name) override {
        for (const char* ending : {"", ".lua"})
            if (const auto file = files.find(std::string(name) + ending); file != files.end()) return file->second;
        if (!name.starts_with("base/")) return {};
        std::ifstream file("content/lua/" + std::string(name.substr(5)) + ".lua");
        std::stringstream text;
        text << file.rdbuf();
        if (!file) return {};
        read = text.str();
        return read;
    }

    void Run(const std::string& text) { state->Run(text, "test"); }
    template <class T = std::string> T Get(const std::string& expression) {
        // Each call redefines the global result, so scripts of a test should not keep anything
        // there.
        Run("function result() return " + expression + " end");
        return state->Find("result").Call<T>();
    }
    // The text of the error that the call raises, without the traceback.
    std::string ErrorOf(const std::string& statement) {
        Run("function result() local _, text = pcall(function() " + statement + " end) return text end");
        return state->Find("result").Call<std::string>();
    }
};
