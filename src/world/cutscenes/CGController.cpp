/*
 * Runs a timeline with figures of the game bound to its tracks. `AddActor` borrows a figure and
 * binds it, `AddFaceAndHair` builds companion players beside the main director, and `Play` starts
 * them together. `OnFrame` watches for the end and then calls `Skip`, which stops the players,
 * returns the figures through `Clear` and reports to the end callback. Figures that are added
 * before this is created wait in `awaited` until `OnEnable` binds them.
 */
#include "world/cutscenes/CGController.h"

#include "core/scene/SceneExtensions.h"
#include "engine/graphics/scene/Camera.h"
#include "world/looks/ActorRender.h"

namespace Client {

using Playables::AnimationTrack;
using Playables::DirectorWrapMode;
using Playables::PlayState;
using Playables::SignalReceiver;
using Playables::TrackAsset;

ENGINE_DESCRIBE(CGController) {
    type.Field("Camera", &CGController::camera)
        .Field("skinBtn", &CGController::skinBtn)
        .Field("roleEffcts", &CGController::roleEffcts)
        .Field("timelineAssets", &CGController::timelineAssets)
        .Method("Play", &CGController::Play)
        .Method("Stop", &CGController::Stop)
        .Method("Pause", &CGController::Pause)
        .Method("Resume", &CGController::Resume)
        .Method("Skip", &CGController::Skip)
        .Method("Clear", &CGController::Clear)
        .Method("SetCameraActive", &CGController::SetCameraActive)
        .Method("ClearGenericBinding", &CGController::ClearGenericBinding)
        .Method("RemoveSignalCallBack", &CGController::RemoveSignalCallBack);
}

void CGController::OnCreate() {
    // Noted so that `SwitchToTimeLine` can return to it.
    if (director) defaultTimeLineAsset = director->playableAsset;
    if (skinBtn) skinBtn->onClick.AddListener(Bind<&CGController::Skip>(*this));
}

void CGController::OnStart() {
    auto* eye = camera ? camera->GetComponent<Camera>() : nullptr;
    if (eye) eye->depthTextureMode = DepthTextureMode::Depth;
}

void CGController::OnEnable() {
    if (awaited.empty()) return;
    // `AddActor` can append to `awaited`, so the loop runs over a list of its own. A figure that
    // has been destroyed meanwhile is dropped.
    for (const auto& [track, actor] : std::exchange(awaited, {})) AddActor(actor.Get(), track);
    if (director) director->RebuildGraph(); // it may have begun by itself
}

// A play that was cut short is over, unless its timeline begins anew by itself. `OnFrame` tells of the end when this is on again.
void CGController::OnDisable() {
    const bool isOver = isPlaying && !(director && director->playOnAwake);
    // The figures must be listed before `Clear`, which lets go of them and empties `awaited` as
    // well. The list moves in only afterwards, for the next `OnEnable`.
    decltype(awaited) actors;
    if (!isOver)
        for (const auto& [track, borrowed] : newActorList) actors.emplace_back(track, borrowed->GetActor());
    EachPlayer([](PlayableDirector& player) { player.Stop(); });
    Clear();
    awaited = std::move(actors);
}

void CGController::OnDestroy() {
    // This drops the end callback, so destruction reports nothing.
    Stop();
    if (director) director->ForgetMutes();
}

// Actors.

bool CGController::AddActor(SceneObject* actor, const std::string& name) {
    if (!actor || !director || !director->playableAsset) return false;
    actor->GetOrAddComponent<Animator>();
    const AnimationTrack* track = FindFigureTrack(*director, name);
    if (!track) return false;
    // The track exists, so the promise can be kept: `OnEnable` calls this again to do the binding.
    if (!IsCreated()) return awaited.emplace_back(name, actor), true;

    // The state must be noted before `Replace` and `SetActive` change it.
    auto borrowed = std::make_unique<BorrowedActor>(*actor);
    // The authored binding is asked for, as the current one may already be a figure from an
    // earlier call.
    if (const Animator* placeholder = director->GetAuthoredBinding(*track)) {
        borrowed->Replace(*placeholder->sceneObject);
        placeholder->sceneObject->SetActive(false);
        actor->SetActive(true);
    }
    director->SetGenericBinding(*track, actor);
    if (name == "MainRoleActTrack") HangEffectsOn(*actor->transform);
    borrowed->ShowFinest();
    // A second figure for the same track doesn't release the first: both stay borrowed until
    // `Clear`.
    newActorList.emplace_back(name, std::move(borrowed));
    return true;
}

// Moves each effect to the bone of the same name below the new hero. The name is refreshed while
// the old target exists and remembered after it is gone, so an effect finds its bone even if the
// earlier hero was destroyed. If the new hero has no such bone, the target stays.
void CGController::HangEffectsOn(Transform& actor) {
    effectBones.resize(roleEffcts.size());
    for (size_t i = 0; i < roleEffcts.size(); ++i) {
        AttachTransform* effect = roleEffcts[i].Get();
        if (!effect) continue;
        if (effect->target) effectBones[i] = effect->target->GetName();
        if (effectBones[i].empty()) continue;
        if (Transform* bone = TransformExtensions::FindByName(actor, effectBones[i])) effect->target = bone;
    }
}

void CGController::Clear() {
    // Animators that were switched off by a pause must run again before the figures go back to the
    // game.
    ResumeAnimators();
    awaited.clear();
    // `newActorList` is already empty while the destructors put the figures back.
    const auto actors = std::exchange(newActorList, {}); // who go back at the end of this
}

void CGController::AddFaceAndHair(SceneObject* face, SceneObject* hair, const std::string& name) {
    if (!director) return;
    // The entry is empty for a new name, and also if the companion has been destroyed. In both
    // cases a new one is made.
    PlayableDirector* player = playableDirectorDic[name].Get();
    if (!player) playableDirectorDic[name] = player = MakeCompanion(name);
    for (const auto& [part, model] : {std::pair("face", face), {"hair", hair}})
        if (const AnimationTrack* track = FindFigureTrack(*player, part)) player->SetGenericBinding(*track, model);
}

PlayableDirector* CGController::MakeCompanion(const std::string& name) {
    auto* player = SceneObject::Make(GetName() + "_face_hair", transform)->AddComponent<PlayableDirector>();
    player->wrapMode = director->wrapMode;
    player->playOnAwake = director->playOnAwake;
    player->timeUpdateMode = director->timeUpdateMode;
    player->initialTime = director->initialTime;
    player->playableAsset = New<TimelineAsset>();
    player->playableAsset->fixedDuration = director->GetDuration(); // so that they restart together
    // The origin is chosen once, here, so muting tracks later doesn't change a companion that
    // exists. Without an origin it gets no tracks, and `AddFaceAndHair` binds nothing.
    if (const AnimationTrack* origin = FindOrigin(name))
        for (const char* part : {"face", "hair"}) {
            const auto track = New<AnimationTrack>();
            track->name = part;
            track->clips = origin->clips;
            track->mask = origin->mask;
            track->position = origin->position;
            track->rotation = origin->rotation;
            track->fromStart = origin->fromStart;
            player->playableAsset->rootTracks.push_back(track);
        }
    return player;
}

// Returns the last child of the track that isn't muted, or else the track itself.
const AnimationTrack* CGController::FindOrigin(const std::string& name) const {
    const AnimationTrack* track = FindFigureTrack(*director, name);
    const AnimationTrack* origin = track;
    // The loop goes on after a match, so a later child wins: of three children with the third
    // muted, the second is taken.
    if (track)
        for (const Ref<TrackAsset>& child : track->children)
            if (child && !director->IsMuted(*child)) origin = Cast<AnimationTrack>(child.Get());
    return origin;
}

// Walks the whole tree and goes on below a match too, so tracks of that name are found at any
// depth.
static void Mute(PlayableDirector& director, const std::vector<Ref<TrackAsset>>& tracks, const std::string& name, bool isMuted) {
    for (const Ref<TrackAsset>& track : tracks) {
        if (!track) continue;
        if (track->name == name) director.SetMuted(*track, isMuted);
        Mute(director, track->children, name, isMuted);
    }
}

void CGController::SetTrackMute(const std::string& name, bool isMuted) {
    if (director && director->playableAsset) Mute(*director, director->playableAsset->rootTracks, name, isMuted);
}

// Playing.

template <class F> void CGController::EachPlayer(F&& visit) const {
    // A visit may destroy players or change the dictionary, so this walks a copy of weak
    // references and checks each just before its turn.
    std::vector<WeakRef<PlayableDirector>> players = {director.Get()};
    for (const auto& [track, player] : playableDirectorDic) players.push_back(player);
    for (const auto& player : players)
        if (player) visit(*player);
}

void CGController::Play() {
    if (!director) return;
    ResumeAnimators();
    // Bindings and mutes that were set since the last graph was built take effect with this.
    director->RebuildGraph();
    EachPlayer([](PlayableDirector& player) { player.Play(); });
    // If the director didn't start, there is no end to report.
    isPlaying = !director->IsStopped();
    for (ActorRender* looks : sceneObject->GetComponentsInChildren<ActorRender>(true)) looks->SetIsHdTexture(true);
}

void CGController::Stop() {
    isPlaying = false;
    // The callback goes before the players stop, so that nothing can report this as an end.
    endCallback = {};
    EachPlayer([](PlayableDirector& player) { player.Stop(); });
    Clear();
}

// Paused players must stop as well, as they would go on holding the figures in their poses.
void CGController::Skip() {
    // Otherwise `OnFrame` would find the director stopped and report the end a second time.
    isPlaying = false;
    EachPlayer([](PlayableDirector& player) { player.Stop(); });
    Clear();
    // The figures are back in place by now. The member is emptied before the call, so the callback
    // may set a new one or start another play without losing it.
    if (const auto callback = std::exchange(endCallback, {})) callback(0);
}

void CGController::Pause() {
    if (!director) return;
    PauseAnimators(*sceneObject);
    // Borrowed figures stand outside this object's hierarchy, so they need a pass of their own.
    for (const auto& [track, borrowed] : newActorList)
        if (const SceneObject* actor = borrowed->GetActor()) PauseAnimators(*actor);
    director->Pause();
}

// The paused timeline holds the figure itself, which a later scene may have.
void CGController::PauseAnimators(const SceneObject& object) {
    for (Animator* animator : object.GetComponentsInChildren<Animator>(true)) {
        // Only the figure's own animator can count as held. Those further down, such as on things
        // it carries, are switched off even if they are driven.
        const bool isHeld = animator->sceneObject == &object && animator->IsDriven();
        // Animators that are already off aren't noted. A second pause therefore adds nothing, and
        // `ResumeAnimators` doesn't switch on what was off before.
        if (!animator->GetEnabled() || isHeld) continue;
        animator->SetEnabled(false);
        pausedAnimators.push_back(animator);
    }
}

void CGController::Resume() {
    if (!director) return;
    ResumeAnimators();
    director->Resume();
}

void CGController::ResumeAnimators() {
    for (const WeakRef<Animator>& animator : std::exchange(pausedAnimators, {}))
        if (animator) animator->SetEnabled(true);
}

void CGController::OnFrame() {
    if (!director) return;
    // A pause counts as the end only at the full duration: with 10 seconds, a pause at 4 is just a
    // pause, but one at 10 leads to `Skip`.
    const bool isAtEnd = director->GetTime() >= director->GetDuration();
    if (!isPlaying) {
        // This also catches a director that started by itself, without `Play`.
        isPlaying = director->GetState() == PlayState::Playing;
    } else if (director->IsStopped() || (isAtEnd && director->GetState() == PlayState::Paused)) {
        Skip();
    } else if (isAtEnd && director->wrapMode == DirectorWrapMode::Hold && endCallback) {
        const auto callback = endCallback; // it may replace itself
        callback(1);
    }
}

// Camera and timelines.

void CGController::SetCameraActive(bool on) {
    if (camera) camera->sceneObject->SetActive(on);
}

// An index beyond the list keeps the present timeline: with three assets, 3 changes only the wrap
// mode and removes the companions.
void CGController::SwitchToTimeLine(int index, int wrapMode) {
    if (!director) return;
    if (index < 0) {
        director->playableAsset = defaultTimeLineAsset;
    } else if (static_cast<size_t>(index) < timelineAssets.size()) {
        director->playableAsset = timelineAssets[static_cast<size_t>(index)];
        director->SetTime(0);
    }
    director->wrapMode = static_cast<DirectorWrapMode>(wrapMode);
    // Companions carry clips and the duration of the timeline they were made for, so they can't
    // serve another. `AddFaceAndHair` must be called again after a switch.
    for (const auto& [track, player] : std::exchange(playableDirectorDic, {}))
        if (player) Destroy(player->sceneObject);
}

void CGController::ClearGenericBinding(const std::string& name) {
    // With this off, the pause below isn't taken for an end. `OnFrame` sets it again once the
    // director plays.
    isPlaying = false;
    if (!director) return;
    director->Pause();
    if (!director->playableAsset) return;
    // Only the binding goes. The figure stays borrowed until `Clear`.
    for (const Ref<TrackAsset>& track : director->playableAsset->rootTracks)
        if (track && track->name == name) director->ClearGenericBinding(*track);
}

void CGController::AddSignalCallBack(int reaction, const Delegate<void()>& callback) {
    // Listeners would add up otherwise, and one signal would call them all.
    RemoveSignalCallBack(reaction);
    if (auto* receiver = GetComponent<SignalReceiver>()) receiver->GetReactionAtIndex(reaction).AddScriptListener(callback);
}

void CGController::RemoveSignalCallBack(int reaction) {
    if (auto* receiver = GetComponent<SignalReceiver>()) receiver->GetReactionAtIndex(reaction).RemoveScriptListeners();
}

} // namespace Client
