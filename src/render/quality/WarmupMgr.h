#pragma once

#include "engine/content/AssetBundle.h"
#include "engine/graphics/ShaderVariantCollection.h"
#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/quality/TextWarmupSetting.h"

namespace Client {

using SrpEngine::TextWarmupSetting;

// Names the shaders to compile ahead. It lies in a bundle with the collections, as "warmupconfig.asset".
class ShaderWarmupConfig : public ScriptableObject {
    ENGINE_TYPE(ShaderWarmupConfig, ScriptableObject)

public:
    std::vector<std::string> variantCollections; // in their order
};

// Compiles shaders and draws the characters of texts behind a loading screen, so that the game does not stop for them later. It destroys
// itself when it is done; `Instance` then makes a new one.
class WarmupMgr : public ScriptBehaviour {
    ENGINE_TYPE(WarmupMgr, ScriptBehaviour)

public:
    static WarmupMgr* Instance(); // on the client root's object, made when it is missing; null without a root

    void Initilize(Sys::Action<float> progress, Sys::Action<> complete);
    void WarmupShader(AssetBundle* bundle); // these two: the first call counts
    void WarmupText(const TextWarmupSetting* setting);
    void StartWarmUp(); // whatever is missing or fails, `complete` is called

private:
    struct Text {
        Ref<Font> font;
        int size;
        std::string content;
    };

    static inline WeakRef<WarmupMgr> instance;

    Sys::Action<float> progressCB;
    Sys::Action<> completeCB;
    std::optional<std::vector<Ref<ShaderVariantCollection>>> collections;
    std::optional<std::vector<Text>> texts;
    RoutineHandle running;

    Routine WarmUp();
    void WarmTexts(size_t& done) const;
};

} // namespace Client
