#pragma once

#include "script/Values.h"

namespace Script {

// The single object that stands for a value of an enumeration in scripts.
class EnumerationValue final : public Sys::Object {
    ENGINE_TYPE(EnumerationValue, Sys::Object)

public:
    const Engine::Enumeration& type;
    const int64_t number;

    std::string ToString() const override; // its name, else the number
    static bool Is(const Sys::Object& object, const Engine::Enumeration& type);

private:
    friend struct Engine::TypeAccess;
    EnumerationValue(const Engine::Enumeration& type, int64_t number) : type(type), number(number) {}
};

// Returns the name that scripts know.
std::string NameOf(const Engine::Enumeration& type);

} // namespace Script
