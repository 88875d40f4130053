#pragma once

#include "script/Values.h"

namespace Script {

// The one object by which scripts know a value of an enumeration.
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

// As scripts know it.
std::string NameOf(const Engine::Enumeration& type);

} // namespace Script
