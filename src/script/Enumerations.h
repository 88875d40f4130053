#pragma once

#include "script/Values.h"

namespace Script {

// The one object by which scripts know a value of an enumeration.
class EnumerationValue final : public Sys::Object {
    ENGINE_TYPE(EnumerationValue, Sys::Object)

public:
    const ValueType& type;
    const int64_t number;

    std::string ToString() const override; // the name that its table lists, else the number
    static bool Is(const Sys::Object& object, const ValueType& type);

private:
    friend struct Engine::TypeAccess;
    EnumerationValue(const ValueType& type, int64_t number) : type(type), number(number) {}
};

// Names an enumeration that has no table.
struct EnumerationName {
    EnumerationName(const char* fullName, ValueType& type) { type.fullName = fullName; }
};

} // namespace Script
