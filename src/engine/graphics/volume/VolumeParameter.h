#pragma once

#include "engine/object/Type.h"

#include <limits>

namespace Engine::Rendering {

// A value of a volume's component, which counts only where `overrideState` is on.
class VolumeParameterBase {
public:
    bool overrideState = false;

    virtual ~VolumeParameterBase() = default;
    // Moves towards the value of another one of the same kind. Types without values in between switch as soon as the share is above 0.
    virtual void Blend(const VolumeParameterBase& towards, float share) = 0;

    static VolumeParameterBase* In(Object& component, const Field& field); // null if the field is something else
};

template <class T> class VolumeParameter : public VolumeParameterBase {
    static constexpr bool hasBounds = std::is_same_v<T, int> || std::is_same_v<T, float>;
    struct None {};
    using Bound = std::conditional_t<hasBounds, T, None>;

public:
    VolumeParameter() = default;
    explicit VolumeParameter(T value, bool isOverridden = false) : value(std::move(value)) { overrideState = isOverridden; }
    VolumeParameter(T value, T least, T most = std::numeric_limits<T>::max()) requires hasBounds : least(least), most(most) {
        SetValue(value);
    }

    const T& GetValue() const { return value; }
    void SetValue(const T& to) { // kept within the bounds
        if constexpr (hasBounds)
            value = std::clamp(to, least, most);
        else
            value = to;
    }

    void Override(const T& to) { SetValue(to), overrideState = true; }

    void Blend(const VolumeParameterBase& towards, float share) override {
        const T& end = static_cast<const VolumeParameter&>(towards).value;
        if constexpr (std::is_same_v<T, int>)
            SetValue(Maths::ToInt(value + (static_cast<double>(end) - value) * share));
        else if constexpr (std::is_same_v<T, float> || Componentwise<T>)
            SetValue(value + (end - value) * share);
        else if (share > 0)
            SetValue(end);
    }

    template <class Own> static void Describe(TypeBuilder<Own>& type) { // a derived one has the same fields
        type.Field("value", &VolumeParameter::value).Field("overrideState", &VolumeParameter::overrideState);
    }

private:
    T value{};
    [[no_unique_address]] Bound least = Limit(false), most = Limit(true);

    static constexpr Bound Limit([[maybe_unused]] bool isUpper) {
        if constexpr (hasBounds)
            return isUpper ? std::numeric_limits<T>::max() : std::numeric_limits<T>::lowest();
        else
            return {};
    }
};

} // namespace Engine::Rendering
