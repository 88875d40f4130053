#pragma once

#include "render/features/projectors/ProjectorEx.h"

namespace Client {

// A film on the ground, such as light below water: shows one picture after the other through the projector beside it.
class ProjectorStartup : public Behaviour {
    ENGINE_TYPE(ProjectorStartup, Behaviour)

public:
    float fps = 0; // 0: the first picture stays
    std::vector<Ref<Texture>> frames;

private:
    const Ref<Old::SRP::ProjectorEx> projectorEx = New<Old::SRP::ProjectorEx>();
    float time = 0; // in pictures, since the first one

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void ShowFrame();
};

} // namespace Client
