#pragma once

#include "engine/animation/AnimationSystem.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/LayerRun.h"
#include "engine/graphics/renderers/FigureRenderers.h"

namespace Engine {

enum class AnimatorCullingMode { AlwaysAnimate = 0, CullUpdateTransforms = 1, CullCompletely = 2 };
ENGINE_ENUM(AnimatorCullingMode, AlwaysAnimate, CullUpdateTransforms, CullCompletely)

// The name of a state, parameter or tag, or the hash of that name.
struct AnimatorName {
    int hash;
    std::string_view text;

    AnimatorName(int hash) : hash(hash) {}
    AnimatorName(std::string_view text);
    AnimatorName(const char* text) : AnimatorName(std::string_view(text)) {}
    AnimatorName(const std::string& text) : AnimatorName(std::string_view(text)) {}
    std::string ToString() const { return text.empty() ? std::to_string(hash) : "\"" + std::string(text) + "\""; }
};

// Moves the bones below its object as the states of its controller say. After each activation of the object the states start over at the
// first call of any kind, so other components of the object may set and play in their `OnEnable`, and read in their `OnDisable`. What is
// set or played while the object is inactive is lost.
class Animator : public Behaviour, private AnimationPlayer {
    ENGINE_TYPE(Animator, Behaviour)

public:
    float speed = 1; // of states and fades; below 0 counts as 0
    AnimatorUpdateMode updateMode = AnimatorUpdateMode::Normal;
    AnimatorCullingMode cullingMode = AnimatorCullingMode::AlwaysAnimate; // while no camera sees a renderer below the object
    Ref<Object> avatar;                                                   // stored, has no effect

    ~Animator() override { EndBehaviours(); }

    static int StringToHash(std::string_view text);

    RuntimeAnimatorController* GetController() const { return controller.Get(); }
    void SetController(RuntimeAnimatorController* value); // starts over
    bool IsInitialized() const { return GetStates() && sceneObject->IsActiveInHierarchy(); }

    // Parameters. One that is missing or has another type reads as 0, and writing it does nothing.
    const std::vector<AnimatorControllerParameter>& GetParameters() const;
    float GetFloat(const AnimatorName& name) { return static_cast<float>(Get(name, AnimatorControllerParameterType::Float)); }
    void SetFloat(const AnimatorName& name, float value) { Set(name, AnimatorControllerParameterType::Float, value); }
    int GetInteger(const AnimatorName& name) { return Maths::ToInt(Get(name, AnimatorControllerParameterType::Int)); }
    void SetInteger(const AnimatorName& name, int value) { Set(name, AnimatorControllerParameterType::Int, value); }
    bool GetBool(const AnimatorName& name) { return Get(name, AnimatorControllerParameterType::Bool) != 0; }
    void SetBool(const AnimatorName& name, bool value) { Set(name, AnimatorControllerParameterType::Bool, value); }
    void SetTrigger(const AnimatorName& name) { Set(name, AnimatorControllerParameterType::Trigger, 1); }
    void ResetTrigger(const AnimatorName& name) { Set(name, AnimatorControllerParameterType::Trigger, 0); }

    // All take effect at the next evaluation, where the last one for a layer counts. Layer -1 is the first with that state. Times are in
    // cycles, in the last one in seconds; without one a state starts at 0, but only if the layer is neither in it nor fading to it.
    void Play(const AnimatorName& state, int layer = -1, std::optional<float> time = {});
    void CrossFade(const AnimatorName& state, float cycles, int layer = -1, std::optional<float> time = {}); // of the target
    void CrossFadeInFixedTime(const AnimatorName& state, float seconds, int layer = -1, std::optional<float> time = {});

    bool HasState(int layer, const AnimatorName& state) const;
    int GetLayerCount() const;
    void SetLayerWeight(int layer, float weight);
    AnimatorStateInfo GetCurrentAnimatorStateInfo(int layer); // in a fade the state that is left; all 0 if there is no such layer

    void Update(float seconds); // evaluates at once, with all calls
    // Whoever moves the figure in place of the controller calls these before and after. Meanwhile the controller stands still. Make a copy
    // of the rig: it knows how the bones stood at first.
    const Rig& BeginDrive();
    void EndDrive();
    bool IsDriven() const { return drivers > 0; }

    // The behaviours of this type that the animator has, by layer and state.
    template <class T> std::vector<T*> GetBehaviours() {
        std::vector<T*> found;
        for (const Ref<StateMachineBehaviour>& behaviour : AllBehaviours())
            if (T* fitting = Cast<T>(behaviour.Get())) found.push_back(fitting);
        return found;
    }
    template <class T> T* GetBehaviour() {
        const std::vector<T*> found = GetBehaviours<T>();
        return found.empty() ? nullptr : found[0];
    }

    // Clips never move the figure itself, so it has neither speed nor target.
    Vector3 GetDeltaPosition() const { return {}; }
    Vector3 GetVelocity() const { return {}; }
    Quaternion GetTargetRotation() const { return transform->GetRotation(); }
    void SetTarget(int /*bodyPart*/, float /*time*/) {}

private:
    // What follows from an evaluation: a method of a behaviour or, with a clip, its event.
    struct Call {
        LayerRun::Moment::Kind kind;
        int layer;
        size_t number; // of the behaviour or event
        AnimatorStateInfo info;
        Ref<AnimationClip> clip;
    };

    Ref<RuntimeAnimatorController> controller;
    int activation = -1; // of the object, for which the next ones count
    AnimatorValues values;
    std::vector<LayerRun> layers;
    std::vector<Call> calls;
    std::vector<Ref<StateMachineBehaviour>> behaviours; // made at first use
    FigureRenderers renderers;
    Rig rig;
    int drivers = 0;
    bool hasDrivenPose = false; // the controller has moved nothing since the drivers ended
    bool isTelling = false;

    const AnimatorController* GetStates() const { return controller ? controller->GetStates() : nullptr; }
    bool Prepare(); // before any use; false without a controller
    double* Find(const AnimatorName& name, AnimatorControllerParameterType type);
    double Get(const AnimatorName& name, AnimatorControllerParameterType type);
    void Set(const AnimatorName& name, AnimatorControllerParameterType type, double value);
    // The result of a search for a state. The layer is null if nothing was found.
    struct Found {
        LayerRun* layer = nullptr;
        int state = -1;
        double length = 1;
    };
    Found FindState(const AnimatorName& name, int layer);
    AnimatorStateInfo InfoOf(const AnimatorState& state, double time) const;

    bool Pose(AnimatorUpdateMode step) override;
    bool IsSeen();
    void Evaluate(double seconds);
    void Note(size_t layer, const LayerRun::Moment& moment);
    void Compose(size_t layerCount, Rig::Pose& whole);
    void Sample(size_t layer, const Rig::Pose& below, Rig::Pose& pose) const;
    void Show();
    void MakeCalls() override;
    void Make(const Call& call);
    const std::vector<Ref<StateMachineBehaviour>>& AllBehaviours();
    void EndBehaviours(); // their listeners may hold them
    void TakeOver(const Animator& source, const Copies& copies) { rig.TakeDefaults(source.rig, copies); }

    void OnEnable() override { AnimationSystem::Add(*this, *this, AnimationSystem::Order::Animators); }
    void OnDisable() override { AnimationSystem::Remove(*this); }
};

} // namespace Engine
