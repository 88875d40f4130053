/*
 * Copies what a camera draws into temporary textures, to show behind screens or to keep by name.
 * Snapshot adds a blur or grab feature to the pipeline and learns through OnCheckTrigger that a
 * picture is taken. CameraSnapshot lets it run until stopped, so its image follows the scene;
 * UiCameraSnapShot ends it after a picture, or when none comes, and keeps the texture under its
 * token. Both take the size from the background's rectangle.
 */
#include "world/cameras/Snapshots.h"

#include "core/files/PathUtilities.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "render/pipeline/Lack.h"

namespace Client {

using namespace SrpEngine;

static const RectTransform* FindBackground() {
    const SceneObject* object = SceneObject::Find(Snapshot::backgroundPath);
    return object ? Cast<RectTransform>(object->transform) : nullptr;
}

bool Snapshot::CanTake() {
    static Lack pipeline(&Debug::LogWarning);
    // The asset is looked up at each call, so that a change of quality level is noticed while a
    // snapshot runs.
    return !pipeline.Check(!SRPEngine::GetPipelineAsset(),
                           "[CameraSnapshot]there are no snapshots at this quality level, as it has no renderPipeline");
}

void Snapshot::Start(RenderTexture& into, bool isBlurred, Camera* camera) {
    // The last run may have used the other feature, so both are removed; isTaken is cleared before
    // the new one can set it.
    Stop();
    CanTake(); // or the log tells why the picture stays black
    const Target target = Target::Of(into);
    blur->SetOverrideDestRt(target);
    grab->SetOverrideDestRt(target);
    IFeature& feature = isBlurred ? static_cast<IFeature&>(*blur) : *grab;
    isTaken = false;
    const FeatureOptions options{.featureTrigger = this};
    if (camera)
        Features::Instance().AddFeature(feature, camera, PassEvent::AfterRenderingPostProcessing, options);
    else
        Features::Instance().AddFeature(feature, CameraTagFlag::MainCamera, PassEvent::AfterRenderingPostProcessing, options);
}

void Snapshot::Stop() {
    Features::Instance().RemoveFeature(*blur);
    Features::Instance().RemoveFeature(*grab);
}

// The caller's reference owns the texture. One that does not match is given back before another is
// taken, so pointers to it must not be kept across this call.
void Snapshot::Fit(Ref<RenderTexture>& texture, const Rect& rect) {
    const RenderTextureDescriptor wanted = {
        .width = Maths::ToInt(rect.width), .height = Maths::ToInt(rect.height), .colorFormat = RenderTextureFormat::RGB565};
    if (texture && texture->GetDescriptor() == wanted) return;
    RenderTexture::ReleaseTemporary(texture.Get());
    texture = wanted.width > 0 && wanted.height > 0 ? RenderTexture::GetTemporary(wanted) : nullptr;
}

// Pictures behind the screens.

ENGINE_DESCRIBE(CameraSnapshot) { type.Field("needBlur", &CameraSnapshot::needBlur); }

void CameraSnapshot::SnapShot() {
    if (isSnapShoting) return;
    const RectTransform* background = FindBackground();
    if (!background) return;
    if (!snapshotImg) snapshotImg = background->sceneObject->GetOrAddComponent<UI::RawImage>();
    Snapshot::Fit(renderTexture, background->GetRect());
    if (!renderTexture) return;
    snapshotImg->SetTexture(renderTexture.Get());
    Show(Snapshot::CanTake());
    isSnapShoting = true;
    snapshot.Start(*renderTexture, needBlur);
}

void CameraSnapshot::Show(bool isNowShown) {
    isShown = isNowShown;
    if (snapshotImg) snapshotImg->SetEnabled(isShown);
}

// Where no picture is taken, the scene itself stays in view. The player may choose another level meanwhile.
void CameraSnapshot::OnFrame() {
    // isShown holds the last answer, so that the image is switched only when it changes.
    if (isSnapShoting && Snapshot::CanTake() != isShown) Show(!isShown);
}

void CameraSnapshot::DelSnapShotImg() {
    Stop();
    if (!snapshotImg) return;
    snapshotImg->SetTexture(nullptr);
    snapshotImg->SetEnabled(false);
}

// The last picture stays on the image, and renderTexture is kept for the next SnapShot to use
// again if the size is the same.
void CameraSnapshot::Stop() {
    if (std::exchange(isSnapShoting, false)) snapshot.Stop();
}

void CameraSnapshot::OnDestroy() {
    if (renderTexture && snapshotImg && snapshotImg->GetTexture() == renderTexture.Get()) DelSnapShotImg(); // else another one shows there
    RenderTexture::ReleaseTemporary(renderTexture.Get());
}

// Pictures by name.

ENGINE_DESCRIBE(UiCameraSnapShot) {}

static void LogError(const std::string& text) { Debug::LogError("[UiCameraSnapShot] " + text); }

void UiCameraSnapShot::OnCreate() {
    camera = GetComponent<Camera>();
    if (!camera) LogError("cannot find any camera on " + PathUtilities::GetHierarchyName(*transform) + "!");
}

void UiCameraSnapShot::TakeSnapshot(const std::string& token, bool blur) {
    if (!actionToken.empty()) return LogError("unable to take snapshot as another process is already in action!");
    // OnCreate has logged this already.
    if (!camera) return;
    if (token.empty()) return LogError("won't accept an empty token!");
    const RectTransform* background = FindBackground();
    if (!background) return LogError("unable to get the obj to determine snapshot size at " + std::string(Snapshot::backgroundPath) + "!");
    // Adds an empty entry for a new token, which is erased below if the area is empty. A known
    // token has its picture replaced.
    Ref<RenderTexture>& texture = textures[token];
    Snapshot::Fit(texture, background->GetRect());
    if (!texture) return void(textures.erase(token));
    snapshot.Start(*texture, blur, camera.Get());
    actionToken = token;
    // With 100 here, OnFrame gives up from frame 102 on if no picture has come.
    actionFrame = Time::GetFrameCount();
}

// The texture stays in the map; clearing the token lets the next request in.
void UiCameraSnapShot::End() {
    snapshot.Stop();
    actionToken.clear();
}

void UiCameraSnapShot::OnFrame() {
    // A request made after the drawing gets the next frame's picture. If the camera draws nothing, the request ends, to allow others.
    if (!actionToken.empty() && (snapshot.IsTaken() || Time::GetFrameCount() > actionFrame + 1)) End();
}

// The texture is there from the request on, so it may be returned before its picture is drawn. The
// map still owns it.
Texture* UiCameraSnapShot::GetSnapshotImage(const std::string& token) const {
    const auto found = textures.find(token);
    return camera && found != textures.end() ? found->second.Get() : nullptr;
}

void UiCameraSnapShot::ReleaseSnapshot(const std::string& token) {
    // The feature is stopped first, or it could go on drawing into a texture already given back.
    if (!token.empty() && token == actionToken) {
        Debug::LogWarning("[UiCameraSnapShot] token " + token + " is released before snapshot taken!");
        End();
    }
    if (const auto texture = textures.extract(token)) RenderTexture::ReleaseTemporary(texture.mapped().Get());
}

void UiCameraSnapShot::OnDestroy() {
    End();
    for (const auto& [token, texture] : std::exchange(textures, {})) RenderTexture::ReleaseTemporary(texture.Get());
}

} // namespace Client
