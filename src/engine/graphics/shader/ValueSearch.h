#pragma once

#include "engine/graphics/shader/ShaderProgram.h"

namespace Engine {

// Looks names up in several sets at once; the first that has a fitting value counts. The ids must rise from call to call.
class ValueSearch {
public:
    using Value = ShaderValues::Value;

    explicit ValueSearch(const ShaderProgram::Sources& sources) {
        for (const ShaderValues* source : sources)
            if (source && !source->All().empty()) rest[count++] = {source, source->All()};
    }

    std::span<const float> FindNumbers(int id) {
        const ShaderValues* owner = nullptr;
        const Value* value = Find(
            id, [](const Value& value) { return value.kind == Value::Kind::Numbers; }, &owner);
        return value ? owner->Numbers(*value) : std::span<const float>();
    }
    // Null if the texture was destroyed. A shader's default has no object.
    const Value* FindTexture(int id) {
        return Find(id, [](const Value& value) { return value.kind == Value::Kind::Texture && (value.object || !value.object.Address()); });
    }
    const Value* FindBuffer(int id) {
        return Find(id, [](const Value& value) { return value.kind >= Value::Kind::Buffer && value.object; });
    }

private:
    struct Rest {
        const ShaderValues* set;
        std::span<const Value> values;
    };
    std::array<Rest, ShaderProgram::mostSources> rest;
    size_t count = 0;

    template <class F> const Value* Find(int id, F fits, const ShaderValues** owner = nullptr) {
        for (size_t i = 0; i < count; ++i) {
            auto& values = rest[i].values;
            size_t passed = 0;
            while (passed < values.size() && values[passed].id < id) ++passed;
            values = values.subspan(passed);
            if (values.empty() || values[0].id != id || !fits(values[0])) continue;
            if (owner) *owner = rest[i].set;
            return &values[0];
        }
        return nullptr;
    }
};

} // namespace Engine
