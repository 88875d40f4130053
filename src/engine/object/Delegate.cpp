/*
 * Combines and compares the lists behind delegates, and calls the listeners that content names. A
 * list is never changed in place: Plus, Minus and Without build a new vector or share an existing
 * one, so whoever still walks an old list is undisturbed. An empty result has null `entries`.
 */
#include "engine/object/Delegate.h"

#include "engine/object/EngineEvent.h"

#include <algorithm>

namespace Engine {

DelegateList DelegateList::Plus(const DelegateList& other) const {
    if (!entries) return other;
    if (!other.entries) return *this;
    auto sum = std::make_shared<std::vector<Entry>>(*entries);
    sum->insert(sum->end(), other.entries->begin(), other.entries->end());
    DelegateList result;
    result.entries = std::move(sum);
    return result;
}

DelegateList DelegateList::Minus(const DelegateList& other) const {
    const auto mine = Entries(), theirs = other.Entries();
    if (theirs.empty()) return *this;
    // Only an unbroken run matches, and the last one goes: A B A B minus A B leaves A B, but A B C
    // minus A C stays whole.
    const auto found = std::find_end(mine.begin(), mine.end(), theirs.begin(), theirs.end());
    if (found == mine.end()) return *this;
    if (mine.size() == theirs.size()) return {};
    auto rest = std::make_shared<std::vector<Entry>>(mine.begin(), found);
    rest->insert(rest->end(), found + static_cast<ptrdiff_t>(theirs.size()), mine.end());
    DelegateList result;
    result.entries = std::move(rest);
    return result;
}

// Needs a valid index, and so a list that isn't empty.
DelegateList DelegateList::Without(size_t index) const {
    if (entries->size() == 1) return {};
    auto rest = std::make_shared<std::vector<Entry>>(*entries);
    rest->erase(rest->begin() + static_cast<ptrdiff_t>(index));
    DelegateList result;
    result.entries = std::move(rest);
    return result;
}

bool DelegateList::operator==(const DelegateList& other) const { return std::ranges::equal(Entries(), other.Entries()); }

void AuthoredListener::Call(const Argument& eventArgument) const {
    const Method* found = target ? target->GetType().FindMethod(method) : nullptr;
    if (!found)
        throw std::runtime_error("authored listener, no method " + method + " on " + (target ? target->ToString() : "a missing object"));
    found->Call(*target, mode == Mode::EventArguments ? eventArgument : mode == Mode::FixedArgument ? argument : Argument());
}

void EngineEventBase::CallAuthored(const Argument& eventArgument) const {
    // A copy, as a listener may change `authored` or end the object that holds this event. Nothing
    // after this line touches the event itself.
    const auto now = authored;
    for (const AuthoredListener& listener : now) {
        try {
            listener.Call(eventArgument);
        } catch (const std::exception& error) {
            LogListenerError(error, listener.target.Get());
        }
    }
}

} // namespace Engine
