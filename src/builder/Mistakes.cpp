/*
 * Keeps errors and warnings in sorted sets under a lock, so a mistake reported twice counts once.
 */
#include "builder/Mistakes.h"

namespace Builder {

void Mistakes::Add(std::set<Mistake> Mistakes::*list, const Mistake& mistake) {
    // Passes the mistake on before locking, so no thread holds both locks here. The member pointer
    // picks the same set there.
    if (all) all->Add(list, mistake);
    std::lock_guard guard(lock);
    (this->*list).insert(mistake);
}

size_t Mistakes::ErrorCount() const {
    std::lock_guard guard(lock);
    return errors.size();
}

std::vector<std::string> Mistakes::Errors() const {
    std::lock_guard guard(lock);
    std::vector<std::string> lines;
    for (const Mistake& error : errors) lines.push_back(error.Text());
    return lines;
}

std::vector<Mistake> Mistakes::Warnings() const {
    std::lock_guard guard(lock);
    return {warnings.begin(), warnings.end()};
}

} // namespace Builder
