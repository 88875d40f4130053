#pragma once

#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Builder {

struct Mistake {
    std::string file;
    int line = 0; // 0: the whole file
    std::string what;

    std::string Text() const { return file + (line ? ":" + std::to_string(line) : "") + ": " + what; } // "ui/login.prefab:12: ..."
    auto operator<=>(const Mistake&) const = default;
    static void Transfer(auto& self, auto& stream) { stream(self.file, self.line, self.what); }
};

// Collects what is wrong with the sources, so that one run reports everything. Any thread may use it.
class Mistakes {
public:
    explicit Mistakes(Mistakes* all = nullptr) : all(all) {} // mistakes of one source are also added to the collection of all

    void Error(const Mistake& mistake) { Add(&Mistakes::errors, mistake); }
    void Error(std::string_view file, int line, std::string_view what) { Error({std::string(file), line, std::string(what)}); }
    void Warning(const Mistake& mistake) { Add(&Mistakes::warnings, mistake); }
    size_t ErrorCount() const;
    // Sorted by file and line, without duplicates.
    std::vector<std::string> Errors() const;
    std::vector<Mistake> Warnings() const;

private:
    Mistakes* const all;
    mutable std::mutex lock;
    std::set<Mistake> errors, warnings;

    void Add(std::set<Mistake> Mistakes::*list, const Mistake& mistake);
};

} // namespace Builder
