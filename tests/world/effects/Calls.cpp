/*
 * Turns a std::function into a Sys::Action by binding the Call method of a new Callee that holds
 * it.
 */
#include "Calls.h"

#include "engine/object/Type.h"

struct Callee : Sys::Object {
    ENGINE_TYPE(Callee, Sys::Object)

public:
    std::function<void()> react;
    void Call() { react(); }
};
ENGINE_DESCRIBE(Callee) {}

Sys::Action<> Calls(std::function<void()> react) {
    const auto callee = Engine::New<Callee>();
    callee->react = std::move(react);
    return Engine::Bind<&Callee::Call>(*callee);
}
