/*
 * Runs the state machine of a controller and poses the object by it. `Prepare` sets up parameters
 * and layers for each activation, so methods go through it before they touch either. Requests such
 * as `Play` wait in their layer until `Evaluate` advances it, which also queues events and
 * behaviour calls. `Show` then mixes the layers and writes the bones, and `MakeCalls` makes the
 * queued calls last. While somebody else drives the bones, `Pose` and `Update` do nothing.
 */
#include "engine/animation/Animator.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"

#include <zlib.h>

namespace Engine {

using ParameterType = AnimatorControllerParameterType;

ENGINE_DESCRIBE(Animator) {
    type.Field("runtimeAnimatorController", &Animator::controller)
        .Field("speed", &Animator::speed)
        .Field("updateMode", &Animator::updateMode)
        .Field("cullingMode", &Animator::cullingMode);
    AfterCopy<Animator, &Animator::TakeOver>();
}

// The CRC-32 of the bytes, so a text has the same hash in every run and hashes can be stored. Case
// matters, and values from 2^31 up turn negative.
int Animator::StringToHash(std::string_view text) {
    return static_cast<int>(crc32_z(0, reinterpret_cast<const Bytef*>(text.data()), text.size()));
}

AnimatorName::AnimatorName(std::string_view text) : hash(Animator::StringToHash(text)), text(text) {}

void Animator::SetController(RuntimeAnimatorController* value) {
    controller = value;
    // Makes the next `Prepare` start afresh, even when the same controller is set again. Parameter
    // values and running states are lost.
    activation = -1;
    EndBehaviours();
}

void Animator::EndBehaviours() {
    // The member is emptied before the first behaviour ends, so whatever runs meanwhile finds no
    // behaviour that is about to go.
    for (const Ref<StateMachineBehaviour>& behaviour : std::exchange(behaviours, {}))
        if (behaviour) Objects::End(*behaviour);
}

// Returns false without a controller. Otherwise it starts over once for each activation of the
// object: parameters get their authored values, layers forget their states and requests, and calls
// not yet made are dropped. Within the same activation it changes nothing, so it is cheap to call
// first everywhere.
bool Animator::Prepare() {
    const AnimatorController* states = GetStates();
    if (!states || activation == sceneObject->GetActivations()) return states;
    activation = sceneObject->GetActivations();
    values = {controller.Get(), {}};
    for (const AnimatorControllerParameter& parameter : states->GetParameters()) values.parameters.push_back(parameter.value);
    layers.clear();
    for (const AnimatorLayer& layer : states->GetLayers()) layers.emplace_back().weight = Maths::Clamp01(layer.weight);
    // The lowest layer has its whole weight whatever was authored. `Compose` relies on this, as
    // that layer fills the pose which the others are mixed into.
    if (!layers.empty()) layers[0].weight = 1;
    calls.clear();
    renderers = {};
    return true;
}

// Parameters.

const std::vector<AnimatorControllerParameter>& Animator::GetParameters() const {
    static const std::vector<AnimatorControllerParameter> none;
    return GetStates() ? GetStates()->GetParameters() : none;
}

// Both name and type must match: asking for a trigger by the name of a number finds nothing and
// warns. The pointer goes into `values`, so it holds only until `Prepare` starts over.
double* Animator::Find(const AnimatorName& name, ParameterType type) {
    if (!Prepare()) return nullptr;
    const int index = GetStates()->FindParameter(name.hash);
    if (index >= 0 && GetParameters()[static_cast<size_t>(index)].type == type) return &values.parameters[static_cast<size_t>(index)];
    GetStates()->WarnOfMissing("parameter " + name.ToString() + " of type " +
                               std::string(EnumerationOf(&type).Find(static_cast<int64_t>(type))->name));
    return nullptr;
}

// A missing parameter reads as 0. Unlike `Set`, this doesn't ask for `IsInitialized`.
double Animator::Get(const AnimatorName& name, ParameterType type) {
    const double* value = Find(name, type);
    return value ? *value : 0;
}

void Animator::Set(const AnimatorName& name, ParameterType type, double value) {
    if (!IsInitialized()) return;
    if (double* found = Find(name, type)) *found = value;
}

// States.

Animator::Found Animator::FindState(const AnimatorName& name, int layer) {
    if (!IsInitialized() || !Prepare()) return {};
    const std::vector<AnimatorLayer>& all = GetStates()->GetLayers();
    for (size_t i = 0; i < all.size(); ++i) {
        // A negative layer searches them all, and the lowest one that has the state wins.
        const int state = layer < 0 || layer == static_cast<int>(i) ? all[i].Find(name.hash) : -1;
        if (state >= 0) return {&layers[i], state, values.LengthOf(all[i].states[static_cast<size_t>(state)])};
    }
    GetStates()->WarnOfMissing("state " + name.ToString() + (layer < 0 ? "" : " in layer " + std::to_string(layer)));
    return {};
}

void Animator::Play(const AnimatorName& name, int layer, std::optional<float> time) {
    // Only leaves a request in the layer. Another one before the next evaluation replaces it.
    if (const Found found = FindState(name, layer); found.layer) found.layer->waiting = {found.state, true, 0, time};
}

void Animator::CrossFade(const AnimatorName& name, float cycles, int layer, std::optional<float> time) {
    if (const Found found = FindState(name, layer); found.layer)
        found.layer->waiting = {found.state, false, AnimatorValues::Bounded(cycles * found.length), time};
}

void Animator::CrossFadeInFixedTime(const AnimatorName& name, float seconds, int layer, std::optional<float> time) {
    if (const Found found = FindState(name, layer); found.layer)
        found.layer->waiting = {found.state, false, AnimatorValues::Bounded(seconds),
                                time ? std::optional(*time / found.length) : std::nullopt};
}

int Animator::GetLayerCount() const { return GetStates() ? static_cast<int>(GetStates()->GetLayers().size()) : 0; }

bool Animator::HasState(int layer, const AnimatorName& state) const {
    return layer >= 0 && layer < GetLayerCount() && GetStates()->GetLayers()[static_cast<size_t>(layer)].Find(state.hash) >= 0;
}

void Animator::SetLayerWeight(int layer, float weight) {
    // Layer 0 keeps its weight of 1. This and layers that don't exist are ignored without a
    // warning.
    if (IsInitialized() && Prepare() && layer > 0 && layer < GetLayerCount())
        layers[static_cast<size_t>(layer)].weight = Maths::Clamp01(weight);
}

AnimatorStateInfo Animator::GetCurrentAnimatorStateInfo(int layer) {
    if (layer < 0 || layer >= GetLayerCount() || !Prepare()) return {};
    const AnimatorLayer& authored = GetStates()->GetLayers()[static_cast<size_t>(layer)];
    const LayerRun::Playing& current = layers[static_cast<size_t>(layer)].current;
    // Before the first evaluation no state is current, so the default one is reported, which is
    // where the layer is going to start. During a fade this is still the old state.
    const int state = current.state < 0 ? authored.defaultIndex : current.state;
    return authored.states.empty() ? AnimatorStateInfo() : InfoOf(authored.states[static_cast<size_t>(state)], current.time);
}

AnimatorStateInfo Animator::InfoOf(const AnimatorState& state, double time) const {
    const AnimationClip* clip = controller->ClipFor(state.clip.Get());
    return {state.nameHash,
            state.pathHash,
            state.fullPathHash,
            state.tagHash,
            static_cast<float>(time),
            static_cast<float>(values.LengthOf(state)),
            state.speed,
            static_cast<float>(values.MultiplierOf(state)),
            clip && clip->IsLooping()};
}

// An evaluation: states, their calls, the pose.

bool Animator::Pose(AnimatorUpdateMode step) {
    const bool isPhysics = updateMode == AnimatorUpdateMode::AnimatePhysics;
    // The two steps of a frame both come here, and a figure answers only to the one of its update
    // mode.
    if (drivers > 0 || isPhysics != (step == AnimatorUpdateMode::AnimatePhysics) || !Prepare()) return false;
    const bool isSeen = cullingMode == AnimatorCullingMode::AlwaysAnimate || IsSeen();
    // In the remaining culling mode an unseen figure is still evaluated, so its states go on and
    // its events are called. Only the bones are left alone.
    if (!isSeen && cullingMode == AnimatorCullingMode::CullCompletely) return false;
    Evaluate(isPhysics ? Time::fixedDeltaTime : Time::GetDeltaTime());
    if (isSeen) Show();
    return !calls.empty();
}

// A figure counts as seen until it has been evaluated once, as it can't have been drawn before.
bool Animator::IsSeen() {
    if (layers.empty() || layers[0].current.state < 0) return true;
    return renderers.HaveOne(*this, &Renderer::IsVisible);
}

void Animator::Evaluate(double seconds) {
    static std::vector<LayerRun::Moment> moments;
    const std::vector<AnimatorLayer>& authored = GetStates()->GetLayers();
    const double step = AnimatorValues::Bounded(seconds) * AnimatorValues::Bounded(speed);
    for (size_t i = 0; i < layers.size(); ++i) {
        // When a new fade cuts off a running one, the mixture shown so far is kept as a pose to
        // fade from, or the figure would jump. This must come before `Advance`, which moves the
        // layer on to other states.
        if (layers[i].IsInterrupted()) {
            auto frozen = std::make_unique<Rig::Pose>();
            Rig::Pose below;
            Compose(i, below);
            Sample(i, below, *frozen);
            layers[i].frozen = std::move(frozen);
        }
        moments.clear();
        layers[i].Advance(step, authored[i], values, moments);
        for (const LayerRun::Moment& moment : moments) Note(i, moment);
    }
    for (const LayerRun& layer : layers) // now that all layers have seen them
        if (layer.started)
            for (const AnimatorCondition& condition : layer.started->conditions)
                if (GetParameters()[condition.parameterIndex].type == ParameterType::Trigger)
                    values.parameters[condition.parameterIndex] = 0;
}

void Animator::Note(size_t layer, const LayerRun::Moment& moment) {
    static std::vector<AnimationClip::Passed> events;
    const AnimatorState& state = GetStates()->GetLayers()[layer].states[static_cast<size_t>(moment.state)];
    AnimationClip* clip = controller->ClipFor(state.clip.Get());
    // Clip events are left out while the layer has no weight, but behaviours are told in any case.
    if (clip && moment.kind == LayerRun::Moment::Update && layers[layer].weight > 0) {
        clip->FindEvents(moment.from, moment.time, clip->wrapMode, events);
        for (const auto& [at, event] : events) calls.push_back({moment.kind, static_cast<int>(layer), event, {}, clip});
    }
    for (size_t i = 0; i < state.behaviours.size(); ++i)
        calls.push_back({moment.kind, static_cast<int>(layer), state.firstBehaviour + i, InfoOf(state, moment.time), nullptr});
}

void Animator::Show() {
    static Rig::Pose whole;
    Compose(layers.size(), whole);
    rig.Write(whole);
    // The bones stand as the controller wants them again, which the next `BeginDrive` tells the
    // rig.
    hasDrivenPose = false;
}

// Lays the lowest layers over each other.
void Animator::Compose(size_t layerCount, Rig::Pose& whole) {
    static Rig::Pose own;
    const RuntimeAnimatorController::Bones& bones = controller->GetBones();
    rig.Bind(*transform, bones.columns);
    if (layerCount == 0) whole = rig.Defaults();
    for (size_t i = 0; i < layerCount; ++i) {
        // Skipping can't leave `whole` unfilled, as layer 0 has weight 1.
        if (layers[i].weight <= 0) continue;
        // The first layer is sampled straight into the result, over the defaults. A higher one
        // needs a pose of its own, which is then mixed in by its weight and mask.
        Sample(i, i == 0 ? rig.Defaults() : whole, i == 0 ? whole : own);
        if (i > 0) Rig::Mix(whole, own, layers[i].weight, bones.masks[i]);
    }
}

// A state without a clip shows what lies below.
void Animator::Sample(size_t layer, const Rig::Pose& below, Rig::Pose& pose) const {
    static Rig::Pose other;
    const LayerRun& run = layers[layer];
    const auto sample = [&](const LayerRun::Playing& playing, Rig::Pose& into) {
        const std::vector<AnimatorState>& states = GetStates()->GetLayers()[layer].states;
        const AnimationClip* clip =
            playing.state < 0 ? nullptr : controller->ClipFor(states[static_cast<size_t>(playing.state)].clip.Get());
        if (clip)
            rig.Sample(*clip, clip->Wrap(playing.time * clip->length), into);
        else
            into = below;
    };
    // After an interruption the kept pose takes the place of the current state, and the next state
    // fades in over it.
    if (run.frozen)
        pose = *run.frozen;
    else
        sample(run.current, pose);
    if (!run.IsFading()) return;
    sample(run.next, other);
    Rig::Mix(pose, other, static_cast<float>(run.fade));
}

// Whoever moves bones that the controller never does leaves them as they stood before.
const Rig& Animator::BeginDrive() {
    // Drives may overlap. Only the first one prepares the rig, and each needs its own `EndDrive`,
    // or the controller stays shut out.
    if (!drivers++) rig.BeginOthers(hasDrivenPose);
    return rig;
}
void Animator::EndDrive() {
    // Only the last drive to end gives the bones back. Without a controller there are no columns
    // to do it with.
    if (--drivers || !GetStates()) return;
    rig.EndOthers(*transform, *controller->GetBones().columns);
    hasDrivenPose = true;
}

// Calls.

void Animator::Update(float seconds) {
    // A behaviour or event may call this from within `MakeCalls`. Evaluating then would add to the
    // queue that is being worked through and start on it again from its beginning.
    if (isTelling) return Debug::LogWarning("[Animator]Update, " + GetName() + " is telling what happened just now", this);
    // Neither culling nor the update mode counts here: the caller wants the pose now.
    if (!IsInitialized() || drivers > 0 || !Prepare()) return;
    Evaluate(seconds);
    Show();
    MakeCalls();
}

// Makes this figure's own copies of the authored behaviours at the first call that needs one, so
// that figures with the same controller don't share their fields.
const std::vector<Ref<StateMachineBehaviour>>& Animator::AllBehaviours() {
    if (!behaviours.empty() || !GetStates()) return behaviours;
    std::vector<Ref<StateMachineBehaviour>> made;
    for (const AnimatorLayer& layer : GetStates()->GetLayers())
        for (const AnimatorState& state : layer.states)
            for (const Ref<StateMachineBehaviour>& behaviour : state.behaviours)
                made.push_back(behaviour ? Instantiate(behaviour) : nullptr);
    return behaviours = std::move(made);
}

// Any call, also one of another figure, may deactivate the object or change the controller. The remaining calls are dropped then.
void Animator::MakeCalls() {
    const WeakRef<Animator> self(this);
    // The count shows an object that was switched off and on again within one call: it is active,
    // but the rest of the queue belongs to its former run. A new controller shows in the same way,
    // through the -1 of `SetController`.
    const auto isSame = [this] { return sceneObject->IsActiveInHierarchy() && activation == sceneObject->GetActivations() && GetStates(); };
    isTelling = true;
    for (size_t i = 0; i < calls.size() && isSame(); ++i) {
        // A copy, because the call may lead to `Prepare`, which clears the queue.
        const Call call = calls[i];
        Make(call);
        // When the call has ended this component, not even `isTelling` may be written.
        if (!self) return;
    }
    calls.clear();
    isTelling = false;
}

void Animator::Make(const Call& call) {
    if (call.clip) return call.clip->CallEvent(call.number, *sceneObject);
    // Held for the length of the call, as the behaviour may set another controller, which ends all
    // behaviours.
    const Ref<StateMachineBehaviour> behaviour = AllBehaviours()[call.number];
    using Method = void (StateMachineBehaviour::*)(Animator&, const AnimatorStateInfo&, int);
    // The kind of the call is the index here, so the order must follow that of the kinds in
    // `LayerRun::Moment`.
    constexpr std::pair<Method, const char*> methods[] = {{&StateMachineBehaviour::OnStateEnter, "OnStateEnter"},
                                                          {&StateMachineBehaviour::OnStateUpdate, "OnStateUpdate"},
                                                          {&StateMachineBehaviour::OnStateExit, "OnStateExit"}};
    const auto& [method, name] = methods[call.kind];
    if (behaviour) Debug::Guard(*behaviour, name, [&] { ((*behaviour).*method)(*this, call.info, call.layer); });
}

} // namespace Engine
