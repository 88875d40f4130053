#include "binding/Table.h"
#include "render/pipeline/post/PostEffectHelper.h"

namespace Client {

static void Bind(ClassTable<PostEffectHelper>& type) {
    type.Function("OpenDepthOfField", &PostEffectHelper::OpenDepthOfField)
        .Function("SetBloomActive", &PostEffectHelper::SetBloomActive)
        .Function("SetColorAdjustActive", &PostEffectHelper::SetColorAdjustActive)
        .Function("OverrideColorAdjust", &PostEffectHelper::OverrideColorAdjust)
        .Function("SetToneMappingActive", &PostEffectHelper::SetToneMappingActive)
        .Function("SetWhiteBalanceActive", &PostEffectHelper::SetWhiteBalanceActive);
}
EXPOSE(ClassTable, PostEffectHelper)

} // namespace Client
