#pragma once

#include "assets/SharedLevel.h"
#include "engine/scene/Component.h"

namespace Client {

// Loads a second scene with the details of its own scene. That one is unloaded with the last component that names it.
class SceneDetails : public Behaviour {
    ENGINE_TYPE(SceneDetails, Behaviour)

public:
    Kestrom::AssetID detailScene;

    void LoadScene(const Kestrom::AssetID& asset); // unless somebody else brought it, or the name is empty
    static bool IsLoaded(const Kestrom::AssetID& asset);

private:
    std::shared_ptr<Kestrom::SharedLevel> details;

    void OnCreate() override { LoadScene(detailScene); }
    void OnDestroy() override { details = nullptr; }
};

} // namespace Client
