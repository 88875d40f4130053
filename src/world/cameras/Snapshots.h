#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/ui/graphics/Image.h"
#include "render/features/Blur.h"
#include "render/features/Grab.h"

#include <map>

namespace Client {

// Copies the finished picture of a camera into a texture, blurred or as it is, in each frame while it runs.
class Snapshot : SrpEngine::IFeatureTrigger {
public:
    ~Snapshot() { Stop(); }

    // Uses the main camera if `camera` is null.
    void Start(RenderTexture& into, bool isBlurred, Camera* camera = nullptr);
    void Stop();
    bool IsTaken() const { return isTaken; } // at least once
    static bool CanTake();                   // only quality levels with a pipeline can; the log tells of others

    // The path of the image behind the screens that shows such pictures. Its rectangle sets their size.
    static constexpr const char* backgroundPath = "GameRoot/UILayer/SnapShotBackground";
    static void Fit(Ref<RenderTexture>& texture, const Rect& rect); // makes a new one if needed; null if the area is empty

private:
    const Ref<SrpEngine::Blur> blur = New<SrpEngine::Blur>();
    const Ref<SrpEngine::Grab> grab = New<SrpEngine::Grab>();
    bool isTaken = false;

    bool OnCheckTrigger(SrpEngine::PipelineContext&) override { return isTaken = true; }
};

// Shows the running scene behind the screens.
class CameraSnapshot final : public ScriptBehaviour {
    ENGINE_TYPE(CameraSnapshot, ScriptBehaviour)

public:
    bool needBlur = true;

    void SnapShot();
    void DelSnapShotImg();

private:
    Snapshot snapshot;
    bool isSnapShoting = false, isShown = false;
    Ref<RenderTexture> renderTexture;
    WeakRef<UI::RawImage> snapshotImg;

    void Stop();
    void Show(bool isNowShown);
    void OnFrame() override;
    void OnDisable() override { Stop(); }
    void OnDestroy() override;
};

// Keeps pictures of what its camera shows at some moment, by names of the caller's choice.
class UiCameraSnapShot final : public ScriptBehaviour {
    ENGINE_TYPE(UiCameraSnapShot, ScriptBehaviour)

public:
    void TakeSnapshot(const std::string& token, bool blur); // takes the next picture that is drawn
    Texture* GetSnapshotImage(const std::string& token) const;
    void ReleaseSnapshot(const std::string& token);

private:
    Snapshot snapshot;
    Ref<Camera> camera;
    std::map<std::string, Ref<RenderTexture>> textures;
    std::string actionToken; // what is being taken, if anything,
    int actionFrame = 0;     // and since when

    void End();

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;
};

} // namespace Client
