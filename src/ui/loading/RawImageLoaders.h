#pragma once

#include "engine/ui/graphics/Image.h"

// Show pictures from outside the bundles, or those that scripts load, in the raw image beside them.

namespace Kestrom {

// A file's path, or an address with "://".
class LoadRawImageURL : public ScriptBehaviour {
    ENGINE_TYPE(LoadRawImageURL, ScriptBehaviour)

public:
    std::string url; // writing this alone loads nothing
    bool autoFitNativeSize = false, autoUpdateAspectRatio = false;
    bool autoDisable = true; // no picture, no image

    const std::string& GetURL() const { return url; }
    void SetURL(const std::string& value);

private:
    RoutineHandle loading;

    void OnEnable() override;
    void OnDestroy() override;
    void Load();
    static Routine Download(WeakRef<LoadRawImageURL> loader, std::string address);
    void Show(Texture* texture);
};

} // namespace Kestrom

namespace Game {

using namespace Engine;

// A texture that the scripts load: they hear of the image through the `EventDispatcher` and answer with `SetTexture`. Until then it is off.
class LoadRawImage : public ScriptBehaviour {
    ENGINE_TYPE(LoadRawImage, ScriptBehaviour)

public:
    std::string BundleName, AssetName;
    bool AutoFitNativeSize = false, AutoUpdateAspectRatio = false;

    void SetTexture(Texture* texture);

private:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Drop();
};

} // namespace Game
