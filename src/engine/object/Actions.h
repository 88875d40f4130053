#pragma once

#include "engine/object/Delegate.h"

// Delegate types that scripts know by their names and arguments: `Sys.Action_int` is `Sys::Action<int>`. Texts go by value, objects as
// pointers.

#define ENGINE_DELEGATE_FAMILY(Name, Result, ...)                                                                                          \
    struct Name : ::Engine::Delegate<Result(__VA_ARGS__)> {                                                                                \
        using Base = ::Engine::Delegate<Result(__VA_ARGS__)>;                                                                              \
        using Base::Base;                                                                                                                  \
        Name(Base delegate = {}) : Base(std::move(delegate)) {}                                                                            \
    }

namespace Sys {

template <class... A> ENGINE_DELEGATE_FAMILY(Action, void, A...);
template <class R, class... A> ENGINE_DELEGATE_FAMILY(Func, R, A...);
template <class T> ENGINE_DELEGATE_FAMILY(Predicate, bool, T);
template <class T> ENGINE_DELEGATE_FAMILY(Comparison, int, T, T); // below 0: the first comes first

} // namespace Sys

namespace Engine::Events {

template <class... A> ENGINE_DELEGATE_FAMILY(EngineAction, void, A...);

}
