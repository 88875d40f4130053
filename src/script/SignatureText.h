#pragma once

#include "script/Values.h"

#include <string>
#include <vector>

namespace Engine {
struct Field;
}

namespace Script {

// What a function takes and returns, as authors read it: "(Vector3, number?) -> boolean".
class SignatureText {
public:
    using Naming = std::string (*)(const std::string& fullName); // of classes

    SignatureText(const Parameter* parameters, int count, Naming nameOf);

    // Whether the other one only has a further parameter. It is then one that may be left out.
    bool Take(const SignatureText& longer);
    std::string GetParameters() const;
    std::string GetText() const { return GetParameters() + (results.empty() ? "" : " -> " + results); }

    // Variables that a class describes for scenes leave their type to the field.
    static std::string TextOf(const Parameter& value, Naming nameOf, const Engine::Field* field = nullptr);

private:
    std::vector<std::string> given;
    std::string results;
};

} // namespace Script
