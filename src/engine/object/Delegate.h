#pragma once

#include "engine/object/Object.h"

#include <functional>
#include <span>
#include <vector>

namespace Engine {

struct EmptyDelegate : std::logic_error {
    EmptyDelegate() : std::logic_error("call of an empty delegate") {}
};

// Raised by a listener whose owner is gone, such as a function of a closed script state. Events skip it and log nothing.
struct ListenerGone : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The immutable list behind every delegate, whatever its signature.
class DelegateList {
public:
    struct Entry {
        Ref<Sys::Object> target; // null for plain functions
        void (*code)();          // takes the target as first argument, if there is one

        bool operator==(const Entry& other) const { return target.Address() == other.target.Address() && code == other.code; }
    };

    DelegateList() = default;
    explicit DelegateList(Entry entry) : entries(std::make_shared<const std::vector<Entry>>(1, std::move(entry))) {}

    std::span<const Entry> Entries() const { return entries ? std::span(*entries) : std::span<const Entry>(); }
    DelegateList Plus(const DelegateList& other) const;
    DelegateList Minus(const DelegateList& other) const; // without the last place where `other` occurs as a whole
    DelegateList Without(size_t index) const;
    bool operator==(const DelegateList& other) const;

private:
    std::shared_ptr<const std::vector<Entry>> entries; // null when empty
};

template <class Signature> class Delegate;

// An immutable, comparable list of (target, method), which it owns. Named delegate types derive from it:
//     ENGINE_DELEGATE_FAMILY(ConnectDelegate, void, bool);
template <class R, class... A> class Delegate<R(A...)> {
public:
    using Code = R (*)(Sys::Object&, A...);
    using Function = R (*)(A...);

    Delegate() = default;
    Delegate(std::nullptr_t) {}
    explicit Delegate(DelegateList list) : list(std::move(list)) {}
    Delegate(Ref<Sys::Object> target, Code code) : list({std::move(target), reinterpret_cast<void (*)()>(code)}) {}
    template <class F>
    requires std::convertible_to<F, Function> &&(!std::derived_from<F, Delegate>)Delegate(F function)
        : list({nullptr, reinterpret_cast<void (*)()>(static_cast<Function>(function))}) {}

    // Calls the list as it is now, without targets that are destroyed meanwhile. Returns the last result; errors go to the caller.
    R operator()(A... arguments) const {
        const Delegate now = *this;
        auto entries = now.list.Entries();
        if (entries.empty()) throw EmptyDelegate();
        if constexpr (std::is_void_v<R>) {
            for (const auto& entry : entries)
                if (IsCallable(entry)) Call(entry, arguments...);
        } else {
            R result{};
            for (const auto& entry : entries)
                if (IsCallable(entry)) result = Call(entry, arguments...);
            return result;
        }
    }

    explicit operator bool() const { return !list.Entries().empty(); }
    bool operator==(const Delegate& other) const { return list == other.list; }
    Delegate operator+(const Delegate& other) const { return Delegate(list.Plus(other.list)); }
    Delegate operator-(const Delegate& other) const { return Delegate(list.Minus(other.list)); }
    Delegate& operator+=(const Delegate& other) { return *this = *this + other; }
    Delegate& operator-=(const Delegate& other) { return *this = *this - other; }

    const DelegateList& List() const { return list; }

    static bool IsCallable(const DelegateList::Entry& entry) { return !entry.target.Address() || entry.target; }
    static R Call(const DelegateList::Entry& entry, A... arguments) {
        if (entry.target.Address()) return reinterpret_cast<Code>(entry.code)(*entry.target, std::forward<A>(arguments)...);
        return reinterpret_cast<Function>(entry.code)(std::forward<A>(arguments)...);
    }

private:
    DelegateList list;
};

template <class> struct MethodTraits;
template <class R, class T, class... A> struct MethodTraits<R (T::*)(A...)> {
    using Type = Delegate<R(A...)>;
    template <auto M> static R Call(Sys::Object& object, A... arguments) {
        return (static_cast<T&>(object).*M)(std::forward<A>(arguments)...);
    }
};
template <class R, class T, class... A> struct MethodTraits<R (T::*)(A...) const> : MethodTraits<R (T::*)(A...)> {
    template <auto M> static R Call(Sys::Object& object, A... arguments) {
        return (static_cast<const T&>(object).*M)(std::forward<A>(arguments)...);
    }
};

// A method of an object as delegate: onClick += Bind<&Shop::OnClick>(*this);
template <auto M, class T> auto Bind(T& target) {
    using Traits = MethodTraits<decltype(M)>;
    return typename Traits::Type(Ref<Sys::Object>(&target), &Traits::template Call<M>);
}

void LogListenerError(const std::exception& error, const Sys::Object* target); // the log is in a folder above

// How the engine raises its events: each listener's error is logged, the rest are still called.
template <class... P, class... A> void Raise(const Delegate<void(P...)>& event, const A&... arguments) {
    const Delegate<void(P...)> now = event;
    for (const auto& entry : now.List().Entries()) {
        if (!Delegate<void(P...)>::IsCallable(entry)) continue;
        try {
            Delegate<void(P...)>::Call(entry, arguments...);
        } catch (const std::exception& error) {
            LogListenerError(error, entry.target.Get());
        }
    }
}

} // namespace Engine
