#pragma once

#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace Builder {

// Collects what is wrong with the sources, so that one run tells all of it. Any thread.
class Mistakes {
public:
    explicit Mistakes(Mistakes* all = nullptr) : all(all) {} // those of one source go into the collection of all, too

    // Line 0 = the file as a whole.
    void Error(std::string_view file, int line, std::string_view what) { Add(&Mistakes::errors, file, line, what); }
    void Warning(std::string_view file, std::string_view what) { Add(&Mistakes::warnings, file, 0, what); }
    size_t ErrorCount() const;
    // By file and line, each once: "ui/login.prefab:12: ..."
    std::vector<std::string> Errors() const { return Lines(errors); }
    std::vector<std::string> Warnings() const { return Lines(warnings); }

private:
    Mistakes* const all;
    using Entry = std::tuple<std::string, int, std::string>;
    mutable std::mutex lock;
    std::set<Entry> errors, warnings;

    void Add(std::set<Entry> Mistakes::*list, std::string_view file, int line, std::string_view what);
    std::vector<std::string> Lines(const std::set<Entry>& list) const;
};

} // namespace Builder
