#pragma once

#include "assets/AssetID.h"
#include "engine/scene/Component.h"
#include "engine/scene/Scene.h"

namespace Client {

// Brings a second scene with the details of the one that it stands in. Both go together.
class SceneDetails : public Behaviour {
    ENGINE_TYPE(SceneDetails, Behaviour)

public:
    Kestrom::AssetID detailScene;

    void LoadScene(const Kestrom::AssetID& asset); // unless it is there, or the name is empty
    static bool IsLoaded(const Kestrom::AssetID& asset);

private:
    Scene loaded;

    void OnCreate() override { LoadScene(detailScene); }
    void OnDestroy() override;
};

} // namespace Client
