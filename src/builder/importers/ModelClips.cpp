/*
 * Resamples the animations of a glTF file into clips with about 30 rows a second. AddClips makes a
 * ClipMaker for each animation, which gathers the channels that move nodes of the scene and takes
 * the length from their last key. Describe then has Keys evaluate the channels at each row,
 * converts the values to our coordinates and drops the channels that stay at the node's own pose.
 * The three properties share one list of paths, to which their bones are indices.
 */
#include "builder/importers/Model.h"
#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <cmath>

namespace Builder {

namespace {

// The properties that a clip can animate, as vectors. Some properties use only a part of them.
struct Property {
    const char* name; // in the file
    const char* rows; // in the clip
    size_t size;
    // Must agree with ModelFile::Turn, because the rows are compared with a bind value that went
    // through it. The 0 for w clears the number that positions and scales don't have.
    Vector4 turn; // factors that convert from the file's coordinates to ours
    Vector4 (*bind)(const NodePose& pose);
};
constexpr Property properties[] = {
    {"rotation",
     "rotations",
     4,
     {1, -1, -1, 1},
     [](const NodePose& p) { return Vector4(p.rotation.x, p.rotation.y, p.rotation.z, p.rotation.w); }},
    {"translation", "positions", 3, {-1, 1, 1, 0}, [](const NodePose& p) { return Vector4(p.position.x, p.position.y, p.position.z, 0); }},
    {"scale", "scales", 3, {1, 1, 1, 0}, [](const NodePose& p) { return Vector4(p.scale.x, p.scale.y, p.scale.z, 0); }},
};

// The keys of one node, as the file has them.
class Keys {
public:
    Keys(const ModelFile& file, const tinygltf::AnimationSampler& sampler, size_t size)
        : size(size), isStepped(sampler.interpolation == "STEP"), isCubic(sampler.interpolation == "CUBICSPLINE"),
          times(file.Read(sampler.input, 1)), values(file.Read(sampler.output, size)) {
        // At and End rely on this check and make none of their own. Ten cubic keys of a rotation
        // need 10 * 3 * 4 = 120 numbers.
        if (times.empty() || values.size() < times.size() * Stride()) throw std::runtime_error("an animation lacks values");
    }

    float End() const { return times.back(); }

    Vector4 At(float time) const {
        // The first key later than the time, which needs ascending times. Before the first key and
        // after the last one, the nearest value holds.
        const auto next = static_cast<size_t>(std::ranges::upper_bound(times, time) - times.begin());
        if (next == 0 || next == times.size() || isStepped) return Value(next == 0 ? 0 : next - 1);
        // step can't be 0, as the key at next is later than time and the one before it is not.
        const float step = times[next] - times[next - 1], t = (time - times[next - 1]) / step, t2 = t * t, t3 = t2 * t;
        const Vector4 a = Value(next - 1), b = Value(next);
        // A Hermite curve. The slopes are per second, so they are multiplied by the seconds
        // between the keys. A rotation loses its unit length here, and Resample restores it.
        if (isCubic)
            return a * (2 * t3 - 3 * t2 + 1) + Read(next - 1, 2) * (step * (t3 - 2 * t2 + t)) + b * (3 * t2 - 2 * t3) +
                   Read(next, 0) * (step * (t3 - t2));
        if (size < 4) return Maths::Lerp(a, b, t);
        const Quaternion between = Maths::Slerp(Quaternion{a.x, a.y, a.z, a.w}, Quaternion{b.x, b.y, b.z, b.w}, t);
        return {between.x, between.y, between.z, between.w};
    }

private:
    size_t size;
    bool isStepped, isCubic;
    std::vector<float> times, values;

    size_t Stride() const { return isCubic ? 3 * size : size; } // slope towards it, value, slope away from it
    Vector4 Value(size_t key) const { return Read(key, isCubic ? 1 : 0); }
    Vector4 Read(size_t key, size_t part) const {
        Vector4 value;
        std::copy_n(&values[key * Stride() + part * size], size, &value.x);
        return value;
    }
};

// Converts an animation into rows at equal intervals.
class ClipMaker {
public:
    ClipMaker(const ModelFile& file, const tinygltf::Animation& animation, const std::vector<std::string>& nodePaths)
        : file(file), nodePaths(nodePaths) {
        for (const tinygltf::AnimationChannel& channel : animation.channels)
            for (const Property& property : properties)
                if (channel.target_path == property.name && IsInTree(channel.target_node))
                    channels.push_back({&property, static_cast<size_t>(channel.target_node),
                                        Keys(file, animation.samplers.at(static_cast<size_t>(channel.sampler)), property.size)});
        std::ranges::stable_sort(channels, {}, [&](const Channel& channel) { return nodePaths[channel.node]; }); // the order that rigs use
        for (const Channel& channel : channels) length = std::max(length, channel.keys.End());
        // One second gives 31 rows, and 0.51 seconds give lround(15.3) + 1 = 16. At least two are
        // needed, as Resample divides by rowCount - 1.
        rowCount = std::max<size_t>(2, static_cast<size_t>(std::lround(length * 30)) + 1);
    }

    json Describe() {
        json fields = {{"length", length}, {"rowCount", rowCount}};
        for (const Property& property : properties) fields[property.rows] = DescribeRows(property);
        // Complete only after the loop, as DescribeRows adds the paths of the bones that move.
        fields["paths"] = paths;
        return fields;
    }

private:
    struct Channel {
        const Property* property;
        size_t node;
        Keys keys;
    };
    const ModelFile& file;
    const std::vector<std::string>& nodePaths;
    std::vector<Channel> channels;
    float length = 0;
    size_t rowCount;
    std::vector<std::string> paths;

    bool IsInTree(int node) const { return node >= 0 && !nodePaths.at(static_cast<size_t>(node)).empty(); }

    json DescribeRows(const Property& property) {
        std::vector<std::vector<Vector4>> moving;
        json bones = json::array(), values = json::array();
        for (const Channel& channel : channels) {
            if (channel.property != &property) continue;
            const Vector4 bind = property.bind(NodePose(file.content.nodes.at(channel.node)));
            std::vector<Vector4> rows = Resample(channel, bind);
            if (std::ranges::all_of(rows, [&](const Vector4& row) { return row == bind; })) continue;
            bones.push_back(IndexOf(nodePaths[channel.node]));
            moving.push_back(std::move(rows));
        }
        // Within a row the x of all bones come first, then all y, so a value is at (row * size +
        // component) * bones + bone. With two bones, the y of the second one in row 3 of the
        // positions is at (3 * 3 + 1) * 2 + 1 = 21.
        for (size_t row = 0; row < rowCount; ++row)
            for (size_t component = 0; component < property.size; ++component)
                for (const std::vector<Vector4>& rows : moving) {
                    const float value = (&rows[row].x)[component];
                    // Unit length keeps the components between -1 and 1, so the integers fit into
                    // 16 bits; 0.5 becomes 16384.
                    values.push_back(property.size == 4 ? json(std::lround(32767 * value)) : json(value));
                }
        return {{"bones", bones}, {"values", values}};
    }

    // Returns values at equal intervals. Rotations have unit length and the sign nearer to the one before, for the short way between them.
    std::vector<Vector4> Resample(const Channel& channel, const Vector4& bind) const {
        std::vector<Vector4> rows;
        for (size_t row = 0; row < rowCount; ++row) {
            const float time = length * static_cast<float>(row) / static_cast<float>(rowCount - 1);
            Vector4 value = Maths::Scale(channel.keys.At(time), channel.property->turn);
            if (channel.property->size == 4) {
                value = Maths::Normalize(value);
                // A quaternion and its negative are the same rotation. Starting from bind also
                // lets a resting bone that is stored with the other sign equal it and be dropped.
                if (Maths::Dot(value, rows.empty() ? bind : rows.back()) < 0) value = -value;
            }
            rows.push_back(value);
        }
        return rows;
    }

    size_t IndexOf(const std::string& path) {
        const auto known = std::ranges::find(paths, path);
        if (known != paths.end()) return static_cast<size_t>(known - paths.begin());
        paths.push_back(path);
        return paths.size() - 1;
    }
};

} // namespace

void AddClips(Import& import, const ModelFile& file, const std::vector<std::string>& paths) {
    Names names;
    for (const tinygltf::Animation& animation : file.content.animations) {
        const std::string name = names.Add(animation.name, "Animation");
        import.Add<AnimationClip>(name, ClipMaker(file, animation, paths).Describe(), {});
        // Settings are found by the unique name, so a second `Run` is set as `Run 1`.
        for (const Authored& settings : import.source.settings.For("clips"))
            if (settings->contains(name)) import.objects.back().settings.push_back(settings[name]);
    }
}

} // namespace Builder
