#include "Benchmark.h"

#include "engine/scene/Transform.h"

using namespace Engine;

// Each child moves to another parent and is destroyed there, the last one first.
static void Pass(size_t count) {
    const Ref<SceneObject> from = SceneObject::Make("from"), to = SceneObject::Make("to");
    std::vector<Ref<SceneObject>> children(count);
    for (Ref<SceneObject>& child : children) child = SceneObject::Make("child", from->transform);
    for (const Ref<SceneObject>& child : children) child->transform->SetParent(to->transform);
    while (to->transform->GetChildCount()) DestroyNow(to->transform->GetChild(to->transform->GetChildCount() - 1)->sceneObject);
    DestroyNow(from.Get());
    DestroyNow(to.Get());
    Objects::Sweep();
}

// Of one parent, against four times a quarter of them.
BENCHMARK("scene/children", "ms") {
    benchmark.Compare([] { Pass(40000); },
                      [] {
                          for (int i = 0; i < 4; ++i) Pass(10000);
                      });
}
