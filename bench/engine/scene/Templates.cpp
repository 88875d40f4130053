/*
 * Times a copy of a tree of objects by Instantiate against making such a tree in code. Fill builds
 * the source once and, on the other side, a new tree in each run. End destroys the result on both
 * sides.
 */
#include "Benchmark.h"

#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

struct Part : Component {
    ENGINE_TYPE(Part, Component)
public:
    Ref<Part> first, next;
    std::vector<Ref<Transform>> others;
    float values[4] = {};
    float speed = 1, size = 2;
};
ENGINE_DESCRIBE(Part) {
    type.Field("first", &Part::first).Field("next", &Part::next).Field("others", &Part::others);
    type.Field("speed", &Part::speed).Field("size", &Part::size);
}

constexpr size_t count = 50;

// 50 objects with 100 components and 250 references.
void Fill(SceneObject& root) {
    std::vector<Part*> parts{root.AddComponent<Part>()};
    while (parts.size() < count) {
        const Ref<SceneObject> object = New<SceneObject>("part");
        // Part n goes below part n / 4: 1 to 3 below 0, 4 to 7 below 1, and so on up to 49 below
        // 12.
        object->transform->SetParent(parts[parts.size() / 4]->transform, false);
        parts.push_back(object->AddComponent<Part>());
    }
    for (size_t i = 0; i < count; ++i) {
        parts[i]->first = parts[0];
        // The remainder closes the ring: part 49 points to part 0.
        parts[i]->next = parts[(i + 1) % count];
        // Targets may repeat: part 2 refers to 1, 0 and 0. With first and next that makes 5
        // references a part.
        for (size_t other : {i / 2, i / 3, i / 4}) parts[i]->others.push_back(parts[other]->transform);
    }
}

void End(const Ref<SceneObject>& object) {
    DestroyNow(object.Get());
    Objects::Sweep();
}

} // namespace

// Both with the destruction of what they made.
BENCHMARK("scene/templates", "us") {
    const Ref<SceneObject> source = New<SceneObject>("source");
    Fill(*source);
    benchmark.Compare([&] { End(Instantiate(source)); },
                      [] {
                          const Ref<SceneObject> made = SceneObject::Make("made");
                          Fill(*made);
                          End(made);
                      });
}
