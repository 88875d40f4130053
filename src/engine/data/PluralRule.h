#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine {

// Which plural form of a language goes with a number. The rule is an expression of C with the variable n, as message catalogs state it:
// "n % 10 == 1 && n % 100 != 11 ? 0 : 1".
class PluralRule {
public:
    PluralRule() = default;                        // always the first form
    explicit PluralRule(std::string_view formula); // raises for one that it can't read

    uint64_t FormOf(int64_t number) const; // ignores the sign; a division by 0 gives 0

private:
    // A part of the expression, behind the parts that it is made of.
    struct Part {
        enum Kind : uint8_t {
            Number,
            Variable,
            Not,
            Choice,
            Or,
            And,
            Equal,
            Unequal,
            AtMost,
            AtLeast,
            Less,
            More,
            Plus,
            Minus,
            Times,
            Over,
            Rest
        };
        Kind kind;
        uint64_t number = 0;          // of `Number`
        uint32_t a = 0, b = 0, c = 0; // where its parts stand
    };
    class Parser;

    std::vector<Part> parts;

    uint64_t Value(const Part& part, uint64_t n) const;
};

} // namespace Engine
