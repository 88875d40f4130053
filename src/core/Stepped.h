#pragma once

#include "engine/object/Listeners.h"
#include "engine/platform/Debug.h"

namespace Client {

// Base of classes whose objects all work in every frame, in their own `Step`. A single step of the frame calls them all.
//     Frame::At(Phase::Frame, "server messages", &NetClient::StepAll);
template <class T> class Stepped {
public:
    static void StepAll() {
        all.ForEach([](Stepped* one) { Engine::Debug::Guard(T::StaticType().name, "Step", [one] { static_cast<T*>(one)->Step(); }); });
    }

protected:
    Stepped() : entry(all.Add(this)) {}
    ~Stepped() { Leave(); }
    Stepped(const Stepped&) = delete;
    Stepped& operator=(const Stepped&) = delete;

    void Leave() { entry.Remove(); } // leaves the list before its end

private:
    static inline Engine::Listeners<Stepped*> all;
    typename Engine::Listeners<Stepped*>::Handle entry;
};

} // namespace Client
