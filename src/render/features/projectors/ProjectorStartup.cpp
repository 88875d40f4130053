/*
 * Plays a list of textures through the projector on the same object by changing the texture of its
 * material. Enabling finds the projector, registers the drawing and sets a picture at once,
 * without waiting for the first OnFrame.
 */
#include "render/features/projectors/ProjectorStartup.h"

#include "engine/platform/Time.h"

namespace Client {

using SrpEngine::CameraTagFlag, SrpEngine::Features, SrpEngine::PassEvent;

ENGINE_DESCRIBE(ProjectorStartup) { type.Field("fps", &ProjectorStartup::fps).Field("frames", &ProjectorStartup::frames); }

void ProjectorStartup::OnEnable() {
    projectorEx->projector = GetComponent<Projector>();
    Features::Instance().AddFeature(*projectorEx, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques);
    ShowFrame();
}

void ProjectorStartup::OnDisable() { Features::Instance().RemoveFeature(*projectorEx); }

void ProjectorStartup::OnFrame() {
    if (frames.empty() || fps <= 0) return;
    // The remainder keeps the position below the number of pictures, so ShowFrame can cut it down
    // to an index: with 4 pictures, 3.9 + 0.3 wraps to 0.2, the first one.
    time = std::fmod(time + Time::GetDeltaTime() * fps, static_cast<float>(frames.size()));
    ShowFrame();
}

void ProjectorStartup::ShowFrame() {
    const Ref<Projector>& projector = projectorEx->projector;
    if (!frames.empty() && projector && projector->material)
        projector->material->SetTexture("_Texture", frames[static_cast<size_t>(time)].Get());
}

} // namespace Client
