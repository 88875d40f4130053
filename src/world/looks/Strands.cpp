/*
 * Simulates hanging chains of bones, four beads at a time, and turns the result back into local
 * poses. `Hang` lays out the beads, `Read` takes in the present pose, `Rest`, `Swing` or `GoAlong`
 * place the beads, and `Write` hands the pose to the transforms. Bead positions are relative to
 * the figure's position, along the world's axes. The loops over groups of four go upward, since a
 * bead needs the finished result of the one above it.
 */
#include "world/looks/Strands.h"

#include <algorithm>
#include <numeric>

namespace Client {

using Engine::Rig;

static constexpr uint32_t noSlot = ~0u;

static Four& FourAt(float* values, size_t i) { return reinterpret_cast<Four&>(values[i]); }

// A vector fills three neighbouring lists, for x, y and z, so the list numbers must leave room for
// them.
void Strands::Set(int list, size_t i, const FourVectors& values) {
    for (const Four* value : {&values.x, &values.y, &values.z}) FourAt(lists[static_cast<size_t>(list++)].data(), i) = *value;
}

Four Strands::OfAbove(const float* values, size_t i) const {
    return Four{values[above[i]], values[above[i + 1]], values[above[i + 2]], values[above[i + 3]]};
}

FourVectors Strands::OfAbove(int list, size_t i) const {
    const auto* first = &lists[static_cast<size_t>(list)];
    return {OfAbove(first[0].data(), i), OfAbove(first[1].data(), i), OfAbove(first[2].data(), i)};
}

void Strands::Hang(std::span<const Bead> beads) {
    std::vector<size_t> places;
    size_t next = 0;
    // A group of four is computed together, so no bead may share it with the one it hangs on,
    // which must come earlier in `beads`. A chain of three gets the places 0, 4 and 8, and the
    // count becomes 12.
    for (const Bead& bead : beads) {
        while (bead.above >= 0 && places[static_cast<size_t>(bead.above)] / 4 == next / 4) ++next;
        places.push_back(next++);
    }
    const size_t count = (next + 3) / 4 * 4;
    for (std::vector<float>& list : lists) list.assign(count, 0);
    above.resize(count);
    // Places left empty point to themselves, so that `OfAbove` stays within the lists.
    std::iota(above.begin(), above.end(), 0);
    bones.assign(count, nullptr);
    slots.assign(count, noSlot);
    first = {};
    first.Resize(count);
    for (size_t i = 0; i < beads.size(); ++i) {
        const Bead& bead = beads[i];
        const size_t at = places[i];
        const auto& [damping, elasticity, stiffness, inert, radius] = bead.values;
        size_t list = Damping;
        for (const float value : {damping, elasticity, stiffness, inert, radius}) lists[list++][at] = value;
        for (size_t axis = 0; axis < 3; ++axis) first.At(Rig::Pose::Position + axis)[at] = (&bead.place.x)[axis];
        if (bead.bone) {
            bones[at] = bead.bone;
            slots[at] = bead.bone->Slot();
        }
        if (bead.above < 0) continue;
        const auto onWhom = static_cast<size_t>(bead.above);
        above[at] = static_cast<uint32_t>(places[onWhom]);
        lists[Hangs][at] = 1;
        // The bone above may turn toward this bead only if it has no other child, which would be
        // swung along.
        lists[Turns][at] = beads[onWhom].bone->GetChildCount() <= 1;
    }
    Transform::Read(slots, first.At(0));
}

void Strands::ForgetLost() {
    for (size_t i = 0; i < bones.size(); ++i)
        if (!bones[i]) slots[i] = noSlot;
}

void Strands::Restore() {
    ForgetLost();
    pose = first;
    Transform::Read(slots, pose.At(0)); // for the scales
    // Takes rotations and positions, whose lists come before the scales, so the write keeps the
    // scales just read.
    std::copy(first.At(0), first.At(Rig::Pose::Scale), pose.At(0));
    Transform::Write(slots, pose.At(0));
}

void Strands::RestoreIn(const Copies& copies) const {
    for (size_t i = 0; i < bones.size(); ++i) {
        const auto at = [&](size_t list) { return first.At(list)[i]; };
        Transform* copy = copies.Of(bones[i]);
        if (!copy) continue;
        copy->SetLocalRotation({at(0), at(1), at(2), at(3)});
        copy->SetLocalPosition({at(4), at(5), at(6)});
    }
}

void Strands::Read(const Transform& figure) {
    ForgetLost();
    pose = first;
    Transform::Read(slots, pose.At(0));
    const Vector3 origin = figure.GetPosition();
    const Quaternion back = figure.GetRotation().Inverse();
    const Transform* parent = nullptr;
    Quaternion parentTurn;
    const float *x = pose.At(Rig::Pose::Position), *y = x + above.size(), *z = y + above.size();
    const auto set = [&](int list, size_t i, std::initializer_list<float> values) {
        for (const float value : values) lists[static_cast<size_t>(list++)][i] = value;
    };
    for (size_t i = 0; i < above.size(); ++i) {
        const Transform* bone = bones[above[i]].Get();
        if (!bone) continue;
        const bool isRoot = above[i] == i;
        // Leads from the bead above, or from the figure's position for a root, with the present
        // scale of the bones included.
        const Vector3 reach = isRoot ? bone->GetPosition() - origin : bone->LocalToWorld().MultiplyVector({x[i], y[i], z[i]});
        set(Reach, i, {reach.x, reach.y, reach.z});
        if (!isRoot) continue;
        if (std::exchange(parent, bone->GetParent()) != parent) parentTurn = back * parent->GetRotation();
        set(ParentTurn, i, {parentTurn.x, parentTurn.y, parentTurn.z, parentTurn.w});
    }
}

void Strands::Rest() {
    for (size_t i = 0; i < above.size(); i += 4) {
        const FourVectors reach = Get(Reach, i), position = Choose(At(Hangs, i) > 0, OfAbove(Position, i) + reach, reach);
        Set(Position, i, position);
        Set(LastPosition, i, position);
    }
}

void Strands::Swing(const Step& step) {
    for (size_t i = 0; i < above.size(); i += 4) {
        // `Inert` is the share of the figure's move that a bead follows at once. The lag also
        // shifts `LastPosition`, so it adds no speed: from 1, with last 0.9, damping 0.2, move
        // 0.5, inert 0.6 and no force, `next` is 0.88 before it settles and the last position
        // becomes 0.8.
        const FourVectors now = Get(Position, i), behind = FourVectors(step.move) * (1 - At(Inert, i));
        FourVectors next = now + (now - Get(LastPosition, i)) * (1 - At(Damping, i)) + step.force - behind;
        Settle(i, next, step, true);
        Set(LastPosition, i, now - behind);
        Set(Position, i, next);
    }
}

// Applies stiffness and length without momentum, and leaves `LastPosition` as it is.
void Strands::GoAlong(const Step& step) {
    for (size_t i = 0; i < above.size(); i += 4) {
        FourVectors next = Get(Position, i);
        Settle(i, next, step, false);
        Set(Position, i, next);
    }
}

void Strands::Settle(size_t i, FourVectors& position, const Step& step, bool isSwinging) const {
    const FourVectors from = OfAbove(Position, i), reach = Get(Reach, i), rest = from + reach;
    const Four length = SquareRoot(reach.SqrMagnitude());
    if (isSwinging) position = position + (rest - position) * At(Elasticity, i);

    // A weight of 0 makes the bead fully stiff. With length 0.2, stiffness 0.75 and full weight,
    // it may be 0.1 away from `rest`. A resulting stiffness of 0 sets no limit.
    const Four stiffness = 1 + (At(Stiffness, i) - 1) * Maths::Clamp01(step.weight), most = length * (1 - stiffness) * 2;
    const FourVectors back = rest - position;
    const Four distance = SquareRoot(back.SqrMagnitude());
    position = position + back * ((stiffness > 0) & (distance > most) ? 1 - most / distance : Four{});

    if (isSwinging) {
        for (const SwayChainCollider::Shape& collider : step.colliders) collider.Keep(position, At(Radius, i) * step.scale);
        // Takes out the part of the way that runs along the axis, which must have length 1 for
        // this. Places without a bone above have a zero normal and stay.
        if (step.flatAxis != Vector3::zero) {
            FourVectors normal = Vector3::zero;
            for (int k = 0; k < 4; ++k)
                if (const Transform* bone = bones[above[i + static_cast<size_t>(k)]].Get()) {
                    const Vector3 axis = bone->TransformDirection(step.flatAxis);
                    normal.x[k] = axis.x, normal.y[k] = axis.y, normal.z[k] = axis.z;
                }
            position = position - normal * Dot(position - from, normal);
        }
    }
    const FourVectors way = position - from;
    const Four far = SquareRoot(way.SqrMagnitude());
    // Comes last, so the length holds whatever has pushed the bead before. A bead exactly on the
    // one above stays there, and a root goes back to its reach.
    position = Choose(At(Hangs, i) > 0, from + way * (far > 0 ? length / far : far), reach);
}

// Rotations are computed in the figure's space, so mirrored figures need no special care.
void Strands::Write(const Transform& figure) {
    const Matrix4x4 toFigure = figure.WorldToLocal();
    const FourVectors right = toFigure.MultiplyVector(Vector3::right), up = toFigure.MultiplyVector(Vector3::up),
                      forward = toFigure.MultiplyVector(Vector3::forward);
    float *turns = pose.At(Rig::Pose::Rotation), *places = pose.At(Rig::Pose::Position);
    const size_t count = above.size();
    for (size_t i = 0; i < count; i += 4) {
        const FourVectors way = Get(Position, i) - OfAbove(Position, i);
        // A bead's `ParentTurn` is the rotation, in the figure's space, of what its own bone is
        // attached to. The value of the bead above is thus the frame for the local rotation of the
        // bone above.
        const FourQuaternions parentTurn{OfAbove(ParentTurn, i), OfAbove(lists[ParentTurn + 3].data(), i)};
        const FourVectors to = parentTurn.Inverse() * (right * way.x + up * way.y + forward * way.z);
        const FourVectors place{FourAt(places, i), FourAt(places, i + count), FourAt(places, i + 2 * count)};

        FourQuaternions turn{{OfAbove(turns, i), OfAbove(turns + count, i), OfAbove(turns + 2 * count, i)}, OfAbove(turns + 3 * count, i)};
        turn = Choose(At(Turns, i) > 0, FourQuaternions::FromToRotation(turn * place, to) * turn, turn);
        // Each bead sets the rotation of the bone above it. Sibling bones share that one, but have
        // `Turns` at 0 and write the same value back.
        for (size_t k = 0; k < 4; ++k) {
            float* to = turns + above[i + k];
            for (const Four* part : {&turn.axis.x, &turn.axis.y, &turn.axis.z, &turn.w}) *std::exchange(to, to + count) = (*part)[k];
        }

        const FourMask hangs = At(Hangs, i) > 0;
        const FourQuaternions ownTurn = Choose(hangs, parentTurn * turn, parentTurn);
        Set(ParentTurn, i, ownTurn.axis);
        FourAt(lists[ParentTurn + 3].data(), i) = ownTurn.w;

        const Four squared = to.SqrMagnitude(); // no bone is stretched
        // Where the bone above could not turn, its child is moved instead, at its old distance.
        // Where it did turn, this gives about the old place.
        const FourVectors newPlace = turn.Inverse() * to * SquareRoot(place.SqrMagnitude() / squared);
        const FourVectors p = Choose(hangs & (squared > 0), newPlace, place);
        for (size_t axis = 0; const Four* part : {&p.x, &p.y, &p.z}) FourAt(places, i + count * axis++) = *part;
    }
    Transform::Write(slots, pose.At(0));
}

} // namespace Client
