#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// A path through a scene, with positions from 0 to 1.
class Spline : public ScriptBehaviour {
    ENGINE_TYPE(Spline, ScriptBehaviour)

public:
    Sys::Action<> ChangedEvent;

    virtual Vector3 GetPoint(float t) const = 0; // these three in the world
    virtual Vector3 GetVelocity(float t) const = 0;
    virtual Vector3 GetDirection(float t) const = 0;
};

// A chain of curves. Every third point is a joint, with a handle on either side.
class BezierSpline final : public Spline {
    ENGINE_TYPE(BezierSpline, Spline)

public:
    // How the two handles of a joint relate: not at all, in line, or in line and equally long.
    enum class PointMode { Free = 0, Aligned = 1, Mirrored = 2 };

    void Reset();
    bool GetLoop() const { return loop; }
    void SetLoop(bool on); // joins the ends
    int GetControlPointCount() const { return static_cast<int>(points.size()); }
    int GetCurveCount() const { return (GetControlPointCount() - 1) / 3; }
    Vector3 GetControlPoint(int index) const { return points.at(static_cast<size_t>(index)); } // as the object sees it
    void SetControlPoint(int index, const Vector3& point);                                     // a joint takes its handles along
    PointMode GetControlPointMode(int index) const { return modes.at(static_cast<size_t>((index + 1) / 3)); }
    void SetControlPointMode(int index, PointMode mode);
    void AddCurve();

    Vector3 GetPoint(float t) const override;
    Vector3 GetVelocity(float t) const override;
    Vector3 GetDirection(float t) const override { return GetVelocity(t).Normalized(); }

private:
    std::vector<Vector3> points = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
    std::vector<PointMode> modes = {PointMode::Free, PointMode::Free}; // one a joint
    bool loop = false;

    void MovePoint(int index, const Vector3& point);
    void EnforceMode(int index);
    void TellChange() const;
    const Vector3* FindCurve(float& t) const;
};
ENGINE_ENUM(BezierSpline::PointMode, Free, Aligned, Mirrored)

} // namespace Kestrom
