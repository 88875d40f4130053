#pragma once

#include "engine/ui/graphics/Image.h"

// Components that show pictures from outside the bundles, or those that scripts load, in the raw image beside them.

namespace Kestrom {

// Shows the picture of a file's path, or of an address with "://".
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

// Shows a texture that scripts load: the `EventDispatcher` hands them this image, and they call `SetTexture`. Until then it is off.
class LoadRawImage : public ScriptBehaviour {
    ENGINE_TYPE(LoadRawImage, ScriptBehaviour)

public:
    std::string BundleName, AssetName;
    bool AutoFitNativeSize = false, AutoUpdateAspectRatio = false;

    void SetTexture(Texture* texture);

private:
    bool isFilled = false;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Drop();
};

} // namespace Game
