#pragma once

#include "engine/object/maths/Vectors.h"

namespace QxPostProcessing {

// A filmic tone curve: a toe, a straight middle and a shoulder, each of them a power, after John Hable. The white point becomes 1.
class QxHableCurve {
public:
    void Init(float toeStrength, float toeLength, float shoulderStrength, float shoulderLength, float shoulderAngle, float gamma);
    float Eval(float x) const;

    // For shaders.
    struct Uniforms {
        Engine::Vector4 curve, toeSegmentA, toeSegmentB, midSegmentA, midSegmentB, shoSegmentA, shoSegmentB;
    };
    Uniforms GetUniforms() const;

    float whitePoint = 1, inverseWhitePoint = 1;
    float x0 = 0, x1 = 0; // where the middle begins and ends, in white points

private:
    struct Segment {
        float offsetX = 0, offsetY = 0, scaleX = 1, scaleY = 1, lnA = 0, B = 1;

        float Eval(float x) const;
        void Solve(float x, float y, float slope); // through the point, with that slope there
    };
    Segment toe, mid, shoulder;
};

} // namespace QxPostProcessing
