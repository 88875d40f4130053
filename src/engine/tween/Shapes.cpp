/*
 * Makes the functions that tell a tween where a vector is at a given part of the way. `Path`
 * follows a line measured by length, `Jump` adds parabolas to a straight way, and `Punch` and
 * `Shake` prepare offsets from the start that `Legs` visits in turn. Points for `Punch` and
 * `Shake` are settled when the shape is made; a path waits for its first use, when the start is
 * known.
 */
#include "engine/tween/Shapes.h"

#include "engine/object/maths/Quaternion.h"
#include "engine/object/maths/Random.h"

#include <algorithm>

namespace Tweening {

namespace {

RandomGenerator random(20070613); // nobody else's numbers change because something shakes

// Points, each with the length of the way to it from the first.
struct Line {
    std::vector<Vector3> points;
    std::vector<double> ways;

    void Add(const Vector3& point) {
        ways.push_back(points.empty() ? 0 : ways.back() + Maths::Distance(points.back(), point));
        points.push_back(point);
    }
    // Needs at least one point. `upper_bound` skips points that coincide, so the two ways around
    // the result differ and the division below is never by zero.
    Vector3 At(double part) const {
        const double way = std::clamp(part, 0.0, 1.0) * ways.back();
        const auto next = static_cast<size_t>(std::ranges::upper_bound(ways, way) - ways.begin());
        if (next == points.size()) return points.back();
        const double share = (way - ways[next - 1]) / (ways[next] - ways[next - 1]);
        return points[next - 1] + (points[next] - points[next - 1]) * static_cast<float>(share);
    }
};

// A point between b and c on a smooth curve through all four.
Vector3 CatmullRom(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, float t) {
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) / 2;
}

Line MakeLine(const Vector3& start, std::vector<Vector3> corners, PathType type, int resolution) {
    corners.insert(corners.begin(), start);
    Line line;
    line.Add(start);
    for (size_t i = 1; i < corners.size(); ++i) {
        const Vector3 &from = corners[i - 1], &to = corners[i];
        // The first and last leg lack a neighbour, so one is mirrored beyond the end: for a leg
        // from 1 to 3 the point before is -1, the one after 5.
        const Vector3 before = i > 1 ? corners[i - 2] : from * 2 - to, after = i + 1 < corners.size() ? corners[i + 1] : to * 2 - from;
        if (type == PathType::CatmullRom)
            for (int sample = 1; sample < resolution; ++sample)
                line.Add(CatmullRom(before, from, to, after, static_cast<float>(sample) / static_cast<float>(resolution)));
        line.Add(to);
    }
    return line;
}

// Leads to these points in turn, as seen from the start. Leg n takes n times as long as the first one, and each slows down.
Shapes::Shape Legs(std::vector<Vector3> points) {
    return [points = std::move(points)](const Vector3& start, const Vector3&, double part) {
        const auto count = static_cast<double>(points.size());
        const double time = std::clamp(part, 0.0, 1.0) * count * (count + 1) / 2; // leg n ends at 1 + 2 + ... + n
        // Solves leg * (leg + 1) / 2 = time for the leg. With 3 points the legs end at 1, 3 and 6:
        // a part of 0.75 gives time 4.5, hence index 2, half of its time gone and three quarters
        // of its way done. At the very end the formula gives 3, which `min` brings back to the
        // last leg.
        const double leg = std::min(std::floor((std::sqrt(8 * time + 1) - 1) / 2), count - 1);
        const double rest = 1 - (time - leg * (leg + 1) / 2) / (leg + 1);
        const auto index = static_cast<size_t>(leg);
        const Vector3 from = index > 0 ? points[index - 1] : Vector3::zero;
        return start + from + (points[index] - from) * static_cast<float>(1 - rest * rest);
    };
}

// At least two legs, as the callers divide by the number of legs less one.
int CountOfLegs(int vibrato, float seconds) { return std::clamp(Maths::ToInt(static_cast<double>(vibrato) * seconds), 2, 10000); }

} // namespace

Shapes::Shape Shapes::Jump(float height, int jumps) {
    return [height, jumps = std::max(jumps, 1)](const Vector3& start, const Vector3& end, double part) {
        if (part == 1) return end;
        // With 2 jumps, a part of 0.25 is the middle of the first one, where `above` equals
        // `height`.
        const double jump = part * jumps - std::floor(part * jumps);
        const double above = height * 4 * jump * (1 - jump); // a parabola
        return start + (end - start) * static_cast<float>(part) + Vector3::up * static_cast<float>(above);
    };
}

Shapes::Shape Shapes::Path(std::vector<Vector3> points, PathType type, int resolution) {
    return [=, line = Line()](const Vector3& start, const Vector3&, double part) mutable {
        // The line is built once, so a different start later on does not move it. A resolution of
        // 1 leaves straight legs even for `CatmullRom`.
        if (line.points.empty()) line = MakeLine(start, points, type, std::clamp(resolution, 1, 1000));
        return line.At(part);
    };
}

Shapes::Shape Shapes::Punch(const Vector3& punch, float seconds, int vibrato, float elasticity) {
    std::vector<Vector3> points(static_cast<size_t>(CountOfLegs(vibrato, seconds)));
    for (size_t i = 0; i < points.size(); ++i) {
        // Falls evenly to 0, so the last leg leads back to the start. Three points with an
        // elasticity of 1 reach 1, -0.5 and 0 times the punch.
        const float reach = 1 - static_cast<float>(i) / static_cast<float>(points.size() - 1);
        points[i] = punch * (i % 2 ? -reach * elasticity : reach);
    }
    return Legs(std::move(points));
}

Shapes::Shape Shapes::Shake(const ShakeSettings& settings, float seconds) {
    std::vector<Vector3> points(static_cast<size_t>(CountOfLegs(settings.vibrato, seconds)));
    float angle = random.Range(0.0f, 360.0f);
    for (size_t i = 0; i + 1 < points.size(); ++i) { // the last one stays at the start
        const float radians = angle * Maths::degreesToRadians;
        Vector3 direction{std::cos(radians), std::sin(radians), 0};
        if (!settings.ignoreZ)
            direction = Quaternion::AngleAxis(random.Range(-settings.randomness, settings.randomness), Vector3::up) * direction;
        const float reach = settings.fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(points.size() - 1) : 1;
        points[i] = Maths::Scale(direction, settings.strength) * reach;
        // Roughly the opposite side each time; with a randomness of 0 it swings to and fro on one
        // line.
        angle += 180 + random.Range(-settings.randomness, settings.randomness);
    }
    return Legs(std::move(points));
}

} // namespace Tweening
