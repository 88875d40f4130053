#pragma once

#include "builder/Mistakes.h"

#include <nlohmann/json.hpp>

#include <memory>

namespace Builder {

using nlohmann::json;

// A value from a text file, which knows its place in the file, for error messages. It keeps the file's text.
class Authored {
public:
    // Parses JSON with comments. A syntax error is added to the mistakes, and the result is null.
    static Authored Parse(std::string file, std::string text, Mistakes& mistakes);
    // Wraps a value that a program has made. Messages about it only name the file.
    static Authored Make(std::string file, json value, Mistakes& mistakes);

    const json& operator*() const { return *value; }
    const json* operator->() const { return value; }
    Authored operator[](const std::string& key) const; // null if it is missing
    Authored operator[](size_t index) const;
    const std::string& GetFile() const { return file->path; }

    // These report "ui/login.prefab:12: components[0].Image.color: what".
    void Error(std::string_view what) const;
    void Warning(std::string_view what) const;
    Mistake Describe(std::string_view what) const; // for another source's mistakes

private:
    struct File {
        std::string path, text;
        json content;
        Mistakes& mistakes;
    };
    std::shared_ptr<const File> file;
    const json* value;
    std::string path;

    Authored(std::shared_ptr<const File> file, const json& value, std::string path)
        : file(std::move(file)), value(&value), path(std::move(path)) {}
};

} // namespace Builder
