/*
 * Times tweens on a float field in two ways: the step of 10,000 running ones against records with
 * closures, and the ending of tweens by way of their targets. The second compares the engine with
 * itself at two sizes, which shows whether the cost grows faster than the number of tweens.
 */
#include "Benchmark.h"

#include "engine/platform/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Property.h"

using namespace Tweening;

namespace {

struct Dial : Behaviour {
    ENGINE_TYPE(Dial, Behaviour)

public:
    float value = 0;
};
ENGINE_DESCRIBE(Dial) {}

struct PlainTween {
    double time = 0, duration;
    float start, end;
    std::function<void(float)> set;

    void Step(double seconds) {
        time = std::min(time + seconds, duration);
        // The way slows down towards its end: halfway in time, part * (2 - part) is 0.5 * 1.5 =
        // 0.75, which is 7.5 on the way from 0 to 10. The limit above keeps part from passing 1.
        const double part = time / duration;
        set(static_cast<float>(start + (end - start) * part * (2 - part)));
    }
};

} // namespace

// A frame of 10,000 numbers on a long way, against a loop over records with closures.
BENCHMARK("tween/frame", "us") {
    constexpr int count = 10000;
    Time::captureFramerate = 60;
    const Ref<SceneObject> object = SceneObject::Make();
    std::vector<PlainTween> plain;
    for (int i = 0; i < count; ++i) {
        // A million seconds or more, so that no tween ends while it is measured.
        const float seconds = 1e6f + static_cast<float>(i);
        Dial* dial = object->AddComponent<Dial>();
        TweenProperty<&Dial::value>(*dial, 10, seconds);
        plain.push_back({0, seconds, 0, 10, [dial](float value) { dial->value = value; }});
    }
    Time::NextFrame();
    TweenSystem::Step();
    benchmark.Compare([] { TweenSystem::Step(); },
                      [&] {
                          for (PlainTween& tween : plain) tween.Step(Time::GetDeltaTime());
                      });
    TweenSystem::Clear();
    TweenSystem::Sweep();
    // The rate is shared by the whole program and would otherwise stay for what runs next.
    Time::captureFramerate = 0;
    DestroyNow(object.Get());
    Objects::Sweep();
}

// Each of 10,000 objects ends its own tween, against four times a quarter of them.
BENCHMARK("tween/killed", "ms") {
    const auto pass = [](size_t count) {
        std::vector<Ref<SceneObject>> objects(count);
        for (Ref<SceneObject>& object : objects) {
            object = SceneObject::Make();
            TweenProperty<&Dial::value>(*object->AddComponent<Dial>(), 10, 1)->SetTarget(object.Get());
        }
        // One call for each object: if each looked through all tweens, 10,000 objects would need
        // 100 million looks, but four times 2,500 just 25 million.
        for (const Ref<SceneObject>& object : objects) TweenSystem::ForEach(Ref<Sys::Object>(object), [](Tween& tween) { tween.Kill(); });
        TweenSystem::Sweep();
        for (const Ref<SceneObject>& object : objects) DestroyNow(object.Get());
        Objects::Sweep();
    };
    benchmark.Compare([&] { pass(10000); },
                      [&] {
                          for (int i = 0; i < 4; ++i) pass(2500);
                      });
}
