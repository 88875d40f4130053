#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

// Effects over the finished picture of a camera whose object carries a `Volume`.
class PostProcessing : public IExecute {
public:
    PostProcessing();

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

    // Returns an effect's component in the profile of the camera's own volume, for scripts that change it; null if there is none.
    template <class T> static T* GetProfileComponent(const Camera* camera) {
        const Volume* volume = ObjectHeader::IsAlive(camera) ? camera->GetComponent<Volume>() : nullptr;
        if (!volume || !volume->profile) return nullptr;
        for (const Ref<VolumeComponent>& component : volume->profile->components)
            if (T* found = Cast<T>(component.Get())) return found;
        return nullptr;
    }

private:
    std::vector<Ref<PostEffect>> effects; // in the order in which they run
    UberPass uber;

    static bool IsOpen(const PipelineContext& pipelineContext);
    template <class F> void ForEachOpening(PipelineContext& pipelineContext, F&& visit);
    void Draw(PipelineContext& pipelineContext);
};

} // namespace SrpEngine
