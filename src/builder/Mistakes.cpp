#include "builder/Mistakes.h"

namespace Builder {

void Mistakes::Add(std::set<Entry>& list, std::string_view file, int line, std::string_view what) {
    std::lock_guard guard(lock);
    list.emplace(file, line, what);
}

void Mistakes::Add(const Mistakes& others) {
    std::scoped_lock guard(lock, others.lock);
    errors.insert(others.errors.begin(), others.errors.end());
    warnings.insert(others.warnings.begin(), others.warnings.end());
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
