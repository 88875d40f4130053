/*
 * Defines the ready-made load, store and clear choices for color and depth buffers, and names the
 * command that binds a pair of them. `RenderTarget` passes such a pair to `GetCmdName` for the
 * label and asks each action for its load and store when it binds. Both paths depend on
 * `IsOptimizing`: while it is false, every buffer is loaded and stored, and the label is plain.
 */
#include "render/pipeline/targets/RenderBufferAction.h"

#include "engine/object/text/Format.h"
#include "render/pipeline/SystemInfos.h"

namespace SrpEngine {

using enum RenderBufferActionType;

constexpr auto color = RenderBufferType::Color, depth = RenderBufferType::Depth;

constinit const RenderBufferAction RenderBufferAction::ColorLoadStore(color, Load_Store);
// The clear changes the action given here: `AddClear` sets the bit for not loading, so Load_Store
// (0) becomes 0 | 2 = NoLoad_Store.
constinit const RenderBufferAction RenderBufferAction::ColorLoadStoreClearAll(color, Load_Store, ClearFlag::All, Color::clear);
constinit const RenderBufferAction RenderBufferAction::ColorOnlyLoad(color, Load_NoStore);
// Here 1 | 2 = 3, so this one neither loads nor stores.
constinit const RenderBufferAction RenderBufferAction::ColorOnlyLoadClearAll(color, Load_NoStore, ClearFlag::All, Color::clear);
constinit const RenderBufferAction RenderBufferAction::ColorOnlyStore(color, NoLoad_Store);
constinit const RenderBufferAction RenderBufferAction::ColorOnlyStoreClearAll(color, NoLoad_Store, ClearFlag::All, Color::clear);
constinit const RenderBufferAction RenderBufferAction::ColorOnlyStoreClearColor(color, NoLoad_Store, ClearFlag::Color, Color::clear);
constinit const RenderBufferAction RenderBufferAction::ColorMemoryless(color, NoLoad_NoStore);
constinit const RenderBufferAction RenderBufferAction::ColorMemorylessClearAll(color, NoLoad_NoStore, ClearFlag::All, Color::clear);
constinit const RenderBufferAction RenderBufferAction::ColorMemorylessClearColor(color, NoLoad_NoStore, ClearFlag::Color, Color::clear);
constinit const RenderBufferAction RenderBufferAction::DepthLoadStore(depth, Load_Store);
constinit const RenderBufferAction RenderBufferAction::DepthOnlyLoad(depth, Load_NoStore);
constinit const RenderBufferAction RenderBufferAction::DepthOnlyStore(depth, NoLoad_Store);
constinit const RenderBufferAction RenderBufferAction::DepthMemoryless(depth, NoLoad_NoStore);

bool RenderBufferAction::IsOptimizing() { return isEnableOptimize && SystemInfos::IsUseLoadSoreActions(); }

const std::string& RenderBufferAction::GetCmdName(const RenderBufferAction& color, const RenderBufferAction& depth) {
    static const std::string plain = "SetRenderTarget";
    if (!IsOptimizing()) return plain;
    // Built once, on the first call that optimizes. The returned reference stays valid, as the
    // array is static.
    static const std::array<std::string, 16> names = [] {
        // The order must match the values of `RenderBufferActionType`, which serve as indices.
        constexpr const char* actions[] = {"Load_Store", "Load_NoStore", "NoLoad_Store", "NoLoad_NoStore"};
        std::array<std::string, 16> all;
        for (size_t i = 0; i < all.size(); ++i) all[i] = Format("SetRenderTarget({0}, {1})", actions[i / 4], actions[i % 4]);
        return all;
    }();
    // Color NoLoad_Store (2) with depth Load_NoStore (1) gives 4 * 2 + 1 = 9, which was filled
    // from actions[2] and actions[1].
    return names[4 * static_cast<size_t>(color.action) + static_cast<size_t>(depth.action)];
}

} // namespace SrpEngine
