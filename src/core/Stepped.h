#pragma once

#include "engine/object/Listeners.h"
#include "engine/platform/Debug.h"

namespace Client {

// Base of classes whose objects all have something to do in every frame: their own `Step`. One step of the frame takes care of them.
//     Frame::At(Phase::Frame, "server messages", &NetClient::StepAll);
template <class T> class Stepped {
public:
    static void StepAll() {
        all.ForEach([](Stepped* one) {
            try {
                static_cast<T*>(one)->Step();
            } catch (const std::exception& error) {
                Engine::Debug::LogError("[" + std::string(T::StaticType().name) + "]" + error.what());
            }
        });
    }

protected:
    Stepped() : entry(all.Add(this)) {}
    ~Stepped() { Leave(); }
    Stepped(const Stepped&) = delete;
    Stepped& operator=(const Stepped&) = delete;

    void Leave() { entry.Remove(); } // before its end

private:
    static inline Engine::Listeners<Stepped*> all;
    typename Engine::Listeners<Stepped*>::Handle entry;
};

} // namespace Client
