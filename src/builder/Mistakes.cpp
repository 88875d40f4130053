#include "builder/Mistakes.h"

namespace Builder {

void Mistakes::Add(std::set<Entry> Mistakes::*list, std::string_view file, int line, std::string_view what) {
    if (all) all->Add(list, file, line, what);
    std::lock_guard guard(lock);
    (this->*list).emplace(file, line, what);
}

size_t Mistakes::ErrorCount() const {
    std::lock_guard guard(lock);
    return errors.size();
}

std::vector<std::string> Mistakes::Lines(const std::set<Entry>& list) const {
    std::lock_guard guard(lock);
    std::vector<std::string> lines;
    for (const auto& [file, line, what] : list) lines.push_back(file + (line ? ":" + std::to_string(line) : "") + ": " + what);
    return lines;
}

} // namespace Builder
