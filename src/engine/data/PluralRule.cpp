#include "engine/data/PluralRule.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Engine {

class PluralRule::Parser {
public:
    Parser(std::string_view text, std::vector<Part>& parts) : text(text), parts(parts) {
        if (text.size() > 1000) Fail(); // brackets in brackets would need too much stack
        Choice();
        if (!SkipBlanks().empty()) Fail();
    }

private:
    struct Operator {
        std::string_view sign;
        Part::Kind kind;
        int rank; // the higher one is worked out first
    };
    // Longer operators stand before shorter ones with the same beginning.
    static constexpr Operator operators[] = {
        {"||", Part::Or, 1},      {"&&", Part::And, 2}, {"==", Part::Equal, 3}, {"!=", Part::Unequal, 3}, {"<=", Part::AtMost, 4},
        {">=", Part::AtLeast, 4}, {"<", Part::Less, 4}, {">", Part::More, 4},   {"+", Part::Plus, 5},     {"-", Part::Minus, 5},
        {"*", Part::Times, 6},    {"/", Part::Over, 6}, {"%", Part::Rest, 6}};

    std::string_view text;
    std::vector<Part>& parts;

    [[noreturn]] void Fail() const { throw std::runtime_error("bad rule for plurals at \"" + std::string(text.substr(0, 40)) + "\""); }
    std::string_view SkipBlanks() {
        text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
        return text;
    }
    bool Take(std::string_view sign) {
        if (!SkipBlanks().starts_with(sign)) return false;
        text.remove_prefix(sign.size());
        return true;
    }
    void Expect(std::string_view sign) {
        if (!Take(sign)) Fail();
    }
    uint32_t Add(Part part) {
        parts.push_back(part);
        return static_cast<uint32_t>(parts.size() - 1);
    }

    uint32_t Choice() {
        const uint32_t condition = Binary(1);
        if (!Take("?")) return condition;
        const uint32_t yes = Choice();
        Expect(":");
        return Add({.kind = Part::Choice, .a = condition, .b = yes, .c = Choice()});
    }
    uint32_t Binary(int rank) {
        uint32_t left = Unary();
        while (const Operator* next = TakeOperator(rank)) left = Add({.kind = next->kind, .a = left, .b = Binary(next->rank + 1)});
        return left;
    }
    const Operator* TakeOperator(int rank) {
        for (const Operator& each : operators)
            if (SkipBlanks().starts_with(each.sign)) return each.rank >= rank && Take(each.sign) ? &each : nullptr;
        return nullptr;
    }
    uint32_t Unary() {
        if (Take("!")) return Add({.kind = Part::Not, .a = Unary()});
        if (Take("n")) return Add({.kind = Part::Variable});
        if (Take("(")) {
            const uint32_t inner = Choice();
            return Expect(")"), inner;
        }
        if (text.empty() || text[0] < '0' || text[0] > '9') Fail();
        uint64_t number = 0;
        for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1)) number = number * 10 + (text[0] - '0');
        return Add({.kind = Part::Number, .number = number});
    }
};

PluralRule::PluralRule(std::string_view formula) { Parser(formula, parts); }

uint64_t PluralRule::FormOf(int64_t number) const {
    const auto n = static_cast<uint64_t>(number);
    return parts.empty() ? 0 : Value(parts.back(), number < 0 ? -n : n);
}

uint64_t PluralRule::Value(const Part& part, uint64_t n) const {
    const auto a = [&] { return Value(parts[part.a], n); };
    const auto b = [&] { return Value(parts[part.b], n); };
    switch (part.kind) {
    case Part::Number: return part.number;
    case Part::Variable: return n;
    case Part::Not: return !a();
    case Part::Choice: return a() ? b() : Value(parts[part.c], n);
    case Part::Or: return a() || b();
    case Part::And: return a() && b();
    case Part::Equal: return a() == b();
    case Part::Unequal: return a() != b();
    case Part::AtMost: return a() <= b();
    case Part::AtLeast: return a() >= b();
    case Part::Less: return a() < b();
    case Part::More: return a() > b();
    case Part::Plus: return a() + b();
    case Part::Minus: return a() - b();
    case Part::Times: return a() * b();
    case Part::Over:
    case Part::Rest: break;
    }
    const uint64_t divisor = b();
    if (divisor == 0) return 0;
    return part.kind == Part::Over ? a() / divisor : a() % divisor;
}

} // namespace Engine
