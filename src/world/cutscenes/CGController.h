#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/controls/Button.h"
#include "world/cutscenes/BorrowedActor.h"
#include "world/cutscenes/ScenePlayer.h"

#include <map>

namespace Client {

using Playables::PlayableDirector;
using Playables::TimelineAsset;

// Plays a cut-scene: a template with a timeline, in whose tracks figures of the game take the places of the authored ones. When it ends, is
// stopped, switched off or destroyed, they stand and look as before.
class CGController final : public ScriptBehaviour {
    ENGINE_TYPE(CGController, ScriptBehaviour)

public:
    Ref<Transform> camera;

    bool AddActor(SceneObject* actor, const std::string& track);                          // false if there is no such track
    void AddFaceAndHair(SceneObject* face, SceneObject* hair, const std::string& track);  // models of their own, which move as it does
    void SetTrackMute(const std::string& track, bool isMuted);                            // all of that name, from the next `Play` on
    void SetPlayEndCallback(const Sys::Action<int>& callback) { endCallback = callback; } // 0: it is over; 1: in each frame held at the end
    void Play();
    void Stop(); // without a callback
    void Pause();
    void Resume();
    void Skip();  // ends it at once
    void Clear(); // puts the figures back
    void SetCameraActive(bool on);
    PlayableDirector* GetPlayableDirector() const { return director.Get(); }
    double GetDuration() const { return director ? director->GetDuration() : -1; } // seconds

    void SwitchToTimeLine(int index, int wrapMode); // one of `timelineAssets`; below 0 that of the start
    void ClearGenericBinding(const std::string& track);
    void AddSignalCallBack(int reaction, const Delegate<void()>& callback); // the only one
    void RemoveSignalCallBack(int reaction);

private:
    Ref<UI::Button> skinBtn;                      // skips
    std::vector<Ref<AttachTransform>> roleEffcts; // what hangs on the hero
    std::vector<Ref<TimelineAsset>> timelineAssets;
    std::vector<std::string> effectBones; // on which those hang: the bones themselves may have gone with an earlier hero

    const ScenePlayer director{*this};
    Ref<TimelineAsset> defaultTimeLineAsset;
    std::map<std::string, WeakRef<PlayableDirector>> playableDirectorDic;             // of faces and hair, by track
    std::vector<std::pair<std::string, std::unique_ptr<BorrowedActor>>> newActorList; // by track
    std::vector<std::pair<std::string, WeakRef<SceneObject>>> awaited;                // who come when this is switched on
    std::vector<WeakRef<Animator>> pausedAnimators;
    Sys::Action<int> endCallback;
    bool isPlaying = false; // and its end hasn't been reported yet

    template <class F> void EachPlayer(F&& visit) const;
    PlayableDirector* MakeCompanion(const std::string& track);
    const Playables::AnimationTrack* FindOrigin(const std::string& track) const;
    void HangEffectsOn(Transform& actor);
    void PauseAnimators(const SceneObject& object);
    void ResumeAnimators();

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Client
