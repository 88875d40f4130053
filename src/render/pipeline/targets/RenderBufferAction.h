#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

enum class RenderBufferType { Color = 0, Depth = 1 };
enum class RenderBufferActionType { Load_Store = 0, Load_NoStore = 1, NoLoad_Store = 2, NoLoad_NoStore = 3 };

enum class ClearFlag { None = 0, Color = 1, Depth = 2, All = 3 };
template <> inline constexpr bool isFlags<ClearFlag> = true;

// What happens to a buffer when it is bound: whether its content is loaded, whether the result is stored, and how it is cleared. Loading
// and storing are only left out where that saves time, and only while `isEnableOptimize` is on.
class RenderBufferAction {
public:
    static inline bool isEnableOptimize = false; // of the pipeline's optimisation settings

    constexpr RenderBufferAction(RenderBufferType bufferType, RenderBufferActionType actionType) : type(bufferType), action(actionType) {}
    // A buffer that is cleared need not be loaded.
    constexpr RenderBufferAction(RenderBufferType bufferType, RenderBufferActionType actionType, ClearFlag flag, const Color& color)
        : RenderBufferAction(bufferType, actionType) {
        AddClear(flag, color);
    }
    constexpr void AddClear(ClearFlag flag, const Color& color) {
        clearFlag |= flag;
        clearColor = color;
        if (clearFlag & (type == RenderBufferType::Color ? ClearFlag::Color : ClearFlag::Depth)) Add(RenderBufferActionType::NoLoad_Store);
    }

    constexpr RenderBufferActionType GetActionType() const { return action; }
    constexpr ClearFlag GetClearFlag() const { return clearFlag; }
    constexpr const Color& GetClearColor() const { return clearColor; }
    LoadAction GetLoadAction() const { return Drops(RenderBufferActionType::NoLoad_Store) ? LoadAction::DontCare : LoadAction::Load; }
    StoreAction GetStoreAction() const { return Drops(RenderBufferActionType::Load_NoStore) ? StoreAction::DontCare : StoreAction::Store; }

    // Returns the name for the command buffer that binds these.
    static const std::string& GetCmdName(const RenderBufferAction& color, const RenderBufferAction& depth);

    static const RenderBufferAction ColorLoadStore, ColorLoadStoreClearAll, ColorOnlyLoad, ColorOnlyLoadClearAll, ColorOnlyStore,
        ColorOnlyStoreClearAll, ColorOnlyStoreClearColor, ColorMemoryless, ColorMemorylessClearAll, ColorMemorylessClearColor;
    static const RenderBufferAction DepthLoadStore, DepthOnlyLoad, DepthOnlyStore, DepthMemoryless;

private:
    RenderBufferType type;
    RenderBufferActionType action;
    ClearFlag clearFlag = ClearFlag::None;
    Color clearColor = Color::black;

    // The type has two bits: not loaded, not stored.
    constexpr void Add(RenderBufferActionType bits) {
        action = static_cast<RenderBufferActionType>(static_cast<int>(action) | static_cast<int>(bits));
    }
    bool Drops(RenderBufferActionType bit) const { return static_cast<int>(action) & static_cast<int>(bit) && IsOptimizing(); }
    static bool IsOptimizing();
};

} // namespace SrpEngine
