#pragma once

#include "engine/object/Type.h"

namespace Engine {

enum class MinMaxMode { Constant = 0, Curve = 1, TwoCurves = 2, TwoConstants = 3 }; // of two each particle takes one in between
ENGINE_ENUM(MinMaxMode, Constant, Curve, TwoCurves, TwoConstants)

// A number that may change with time, and from particle to particle.
struct MinMaxCurve {
    MinMaxMode mode = MinMaxMode::Constant;
    float constantMin, constantMax; // one constant is the second
    float curveMultiplier = 1;
    AnimationCurve curveMin, curveMax;

    MinMaxCurve(float constant = 0) : constantMin(constant), constantMax(constant) {}

    float Evaluate(float time, float share) const; // the share of the second of two
    bool operator==(const MinMaxCurve&) const = default;
    static void Describe(TypeBuilder<MinMaxCurve>& type);
};

// A colour that may change in the same ways.
struct MinMaxGradient {
    MinMaxMode mode = MinMaxMode::Constant;
    Color colorMin = Color::white, colorMax = Color::white;
    Gradient gradientMin, gradientMax;

    Color Evaluate(float time, float share) const;
    bool operator==(const MinMaxGradient&) const = default;
    static void Describe(TypeBuilder<MinMaxGradient>& type);
};

} // namespace Engine
