/*
 * Moves poses between clips, plain float lists and the transforms of one figure. `Bind` turns
 * column paths into bones and must come first, since it sizes the defaults that `Sample` and
 * `Read` start from; `Mix` blends finished poses, and `Write` puts one on the bones. Copies of a
 * rig share the list `known`, so they agree on defaults and can undo or take up again what another
 * copy did to a bone between `BeginOthers` and `EndOthers`.
 */
#include "engine/animation/Rig.h"

#include "engine/scene/Poses.h"

#include <algorithm>

namespace Engine {

bool Rig::Bind(Transform& object, const std::shared_ptr<const RigColumns>& wanted) {
    // A new activation of the object forces a search even with the same columns, as the bones
    // below it may have changed in between.
    if (columns == wanted && activation == object.sceneObject->GetActivations()) return false;
    columns = wanted;
    activation = object.sceneObject->GetActivations();
    std::erase_if(*known, [](const Known& one) { return !one.bone; });
    // Paths are unique, so entries added during this search need no lookup. With 3 known bones and
    // 50 columns, each column looks through those 3 only.
    const size_t knownBefore = known->size();
    const std::span<const std::string> paths = columns->Paths();
    bones.assign(paths.size(), nullptr);
    slots.assign(paths.size(), Poses::None);
    placed.clear();
    defaults = {};
    defaults.Resize(paths.size());
    for (size_t column = 0; column < paths.size(); ++column) {
        Transform* bone = paths[column].empty() ? &object : object.Find(paths[column]);
        if (!bone) continue;
        bones[column] = bone;
        TakeDefault(column, knownBefore);
        // Only bones of exactly this type have their slot written in bulk. A derived type must go
        // through its own setters, so its column goes to `placed` and its slot stays `None`.
        if (&bone->GetType() == &Transform::StaticType())
            slots[column] = bone->Slot();
        else
            placed.push_back(column);
    }
    return true;
}

// The order must match `Pose::List`: rotation from 0, position from 4, scale from 7.
static std::array<float, Rig::Pose::Count> ValuesOf(const Transform& bone) {
    const Quaternion rotation = bone.GetLocalRotation();
    const Vector3 position = bone.GetLocalPosition(), scale = bone.GetLocalScale();
    return {rotation.x, rotation.y, rotation.z, rotation.w, position.x, position.y, position.z, scale.x, scale.y, scale.z};
}

// Call this before the first `Bind`. The lookup takes the earliest entry of a bone, so a default
// noted by `Bind` would win over one added here. Bones without a copy are left out.
void Rig::TakeDefaults(const Rig& source, const Copies& copies) {
    for (const Known& one : *source.known)
        if (Transform* bone = copies.Of(one.bone)) known->push_back({bone, one.values});
}

// A bone that was found earlier keeps its first default, as it may have moved since.
void Rig::TakeDefault(size_t column, size_t knownBefore) {
    const auto end = known->begin() + static_cast<ptrdiff_t>(knownBefore);
    auto entry = std::find_if(known->begin(), end, [&](const Known& one) { return one.bone == bones[column]; });
    // The insertion may move the whole list, so only the iterator it returns is valid from here
    // on.
    if (entry == end) entry = known->insert(known->end(), {bones[column], ValuesOf(*bones[column])});
    // A value that is already there must stay: the bone then stands in the pose that `BeginOthers`
    // put back, not where `EndOthers` has to return it.
    if (!entry->before) entry->before = ValuesOf(*bones[column]);
    for (size_t list = 0; list < Pose::Count; ++list) defaults.At(list)[column] = entry->values[list];
}

void Rig::Read(Pose& pose) const {
    // Gives the pose its size and fills the columns whose bone is missing.
    pose = defaults;
    for (size_t column = 0; column < bones.size(); ++column) {
        if (!bones[column]) continue;
        const Values values = ValuesOf(*bones[column]);
        for (size_t list = 0; list < Pose::Count; ++list) pose.At(list)[column] = values[list];
    }
}

static void Normalize(float* x, float* y, float* z, float* w, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        const float squared = x[i] * x[i] + y[i] * y[i] + z[i] * z[i] + w[i] * w[i];
        // For four zeros the factor is 1 / 1e-15, and the result stays zero instead of becoming
        // NaN.
        const float factor = 1 / std::sqrt(squared + 1e-30f); // finite whatever a clip holds
        x[i] *= factor, y[i] *= factor, z[i] *= factor, w[i] *= factor;
    }
}

namespace {

// Fills the columns of one kind of value from between two rows of a clip. Bones that the clip lacks take the value of another pose.
struct Sampling {
    size_t first, second;
    float part; // of the second
    const Rig::Pose& otherwise;
    Rig::Pose& pose;

    template <class T, size_t Components>
    void Take(const AnimationClip::Rows<T, Components>& rows, const std::vector<RigColumns::Run>& runs, size_t list) const {
        // Kept between calls to spare an allocation, so sampling must stay on one thread at a
        // time.
        static std::vector<float> between;
        const size_t bones = rows.bones.size(), columns = pose.GetSize();
        // A single run over as many bones as there are columns can only start at column 0, so the
        // values can go straight into the pose without the detour through `between`.
        const bool isWhole = runs.size() == 1 && bones == columns; // then they come in the same order
        if (!isWhole) between.resize(Components * bones);
        float* to = isWhole ? pose.At(list) : between.data();
        const T *a = rows.At(first), *b = rows.At(second);
        // Components lie one after the other, each with all its bones, so one loop covers them
        // all. A part of 0.25 between 2 and 6 gives 3.
        for (size_t i = 0; i < Components * bones; ++i) {
            const auto from = static_cast<float>(a[i]);
            to[i] = from + (static_cast<float>(b[i]) - from) * part;
        }
        // Only rotations have four components. A linear mix of two unit quaternions is shorter
        // than 1 and has to be stretched again.
        if (Components == 4) Normalize(to, to + bones, to + 2 * bones, to + 3 * bones, bones);
        if (isWhole) return;
        // First every column gets its fallback, then the runs overwrite what the clip has. With 10
        // bones, the run {2, 5, 3} copies elements 12 to 14 of component 1 to columns 5 to 7 of
        // the second list.
        std::copy_n(otherwise.At(list), Components * columns, pose.At(list));
        for (size_t component = 0; component < Components; ++component)
            for (const auto& [firstBone, column, count] : runs)
                std::copy_n(to + component * bones + firstBone, count, pose.At(list + component) + column);
    }
};

} // namespace

void Rig::Sample(const AnimationClip& clip, double time, const Pose& otherwise, Pose& pose) const {
    const RigColumns::ClipRuns* runs = columns->Of(clip);
    if (!runs) return void(pose = otherwise);
    pose.Resize(otherwise.GetSize());
    // Rows are spread evenly over the length. With 31 rows in 2 seconds, time 0.5 gives 7.5: rows
    // 7 and 8, half of each.
    const double last = std::max(clip.rowCount - 1, 0), at = time / clip.length * last;
    // A NaN fails the comparison and gives row 0, so the conversion to an index below never sees
    // one. `second` is capped as well, because the last row has no successor.
    const double row = at > 0 ? std::min(at, last) : 0; // whatever the time is
    const auto first = static_cast<size_t>(row), second = std::min(first + 1, static_cast<size_t>(last));
    const Sampling sampling{first, second, static_cast<float>(row - static_cast<double>(first)), otherwise, pose};
    sampling.Take(clip.rotations, runs->rotations, Pose::Rotation);
    sampling.Take(clip.positions, runs->positions, Pose::Position);
    sampling.Take(clip.scales, runs->scales, Pose::Scale);
}

void Rig::Mix(Pose& into, const Pose& other, float weight, std::span<const uint8_t> mask) {
    const size_t count = into.GetSize();
    // A mask entry of 0 makes the weight 0, which leaves the bone's values as they are, apart from
    // the normalizing.
    const auto weightAt = [&](size_t column) { return mask.empty() ? weight : weight * static_cast<float>(mask[column]); };
    float *x = into.At(0), *y = into.At(1), *z = into.At(2), *w = into.At(3);
    const float *ox = other.At(0), *oy = other.At(1), *oz = other.At(2), *ow = other.At(3);
    for (size_t i = 0; i < count; ++i) {
        const float dot = x[i] * ox[i] + y[i] * oy[i] + z[i] * oz[i] + w[i] * ow[i];
        // A quaternion and its negative are the same rotation. If the dot product is negative, the
        // other one is subtracted instead of added, since mixing across would take the long way
        // round.
        const float part = weightAt(i), rest = 1 - part, turned = dot < 0 ? -part : part;
        x[i] = x[i] * rest + ox[i] * turned;
        y[i] = y[i] * rest + oy[i] * turned;
        z[i] = z[i] * rest + oz[i] * turned;
        w[i] = w[i] * rest + ow[i] * turned;
    }
    Normalize(x, y, z, w, count);
    for (size_t list = Pose::Position; list < Pose::Count; ++list) {
        float* to = into.At(list);
        const float* from = other.At(list);
        for (size_t i = 0; i < count; ++i) to[i] += (from[i] - to[i]) * weightAt(i);
    }
}

void Rig::Write(const Pose& pose) {
    // Owners are checked only if some slot was given up since the last write, which keeps the
    // usual frame cheap. Without the check, this pose could land on a stranger's bone.
    if (std::exchange(removals, Poses::removals) != Poses::removals) // others may have the slot of a bone that is gone
        for (size_t column = 0; column < slots.size(); ++column)
            if (slots[column] != Poses::None && Poses::OwnerOf(slots[column]) != bones[column].Address()) slots[column] = Poses::None;
    Transform::Write(slots, pose.At(0));
    for (const size_t column : placed) {
        if (!bones[column]) continue;
        Values values;
        for (size_t list = 0; list < Pose::Count; ++list) values[list] = pose.At(list)[column];
        Place(*bones[column], values);
    }
}

void Rig::BeginOthers(bool goesOn) {
    for (Known& one : *known) {
        // The comparison is exact. If the bone still stands where `EndOthers` left it, it returns
        // to the later pose and keeps `before` for the next undoing. Otherwise `before` is
        // dropped, so that `TakeDefault` notes the new stand.
        if (goesOn && one.after && one.bone && ValuesOf(*one.bone) == one.before) // else scripts have moved it
            Place(*one.bone, *one.after);
        else
            one.before.reset();
        one.after.reset();
    }
}

void Rig::EndOthers(Transform& object, const RigColumns& own) {
    // Paths that aren't found add null here, which matches nothing, as bones that are gone are
    // passed over before the lookup.
    std::vector<const Transform*> kept{&object};
    for (const std::string& path : own.Paths()) kept.push_back(object.Find(path));
    for (Known& one : *known) {
        if (!one.before || !one.bone || !one.bone->IsChildOf(object) || std::ranges::count(kept, one.bone.Get())) continue;
        one.after = ValuesOf(*one.bone);
        Place(*one.bone, *one.before);
        // Read back rather than kept, because `BeginOthers` compares exactly and would take a
        // rounding difference for a script's move.
        one.before = ValuesOf(*one.bone); // setters round
    }
}

// Sets only what changes, because each call makes the rectangle's graphic rebuild its vertices.
void Rig::Place(Transform& bone, const Values& values) {
    // Compares bits, so a NaN that is already in place does not count as a change each time.
    const auto differs = [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof(a)) != 0; };
    const Quaternion rotation = Quaternion{values[0], values[1], values[2], values[3]}.Normalized(); // as the setter keeps it
    const Vector3 position{values[4], values[5], values[6]}, scale{values[7], values[8], values[9]};
    if (differs(bone.GetLocalRotation(), rotation)) bone.SetLocalRotation(rotation);
    if (differs(bone.GetLocalPosition(), position)) bone.SetLocalPosition(position);
    if (differs(bone.GetLocalScale(), scale)) bone.SetLocalScale(scale);
}

} // namespace Engine
