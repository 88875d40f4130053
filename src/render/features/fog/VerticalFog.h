#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/physics/Receivers.h"

namespace Client {
class AreaAtmosphere;
}

namespace Kestrom {

using namespace Engine;

// Fog in a band of heights. It begins at the top and is thickest from the bottom down.
struct FogBand {
    Color color = {0.35f, 0.35f, 0.65f, 1};
    float density = 0.5f, top = 0, bottom = -5;
};

// Such fog for the camera beside it, where no pipeline asset is installed. Within an `AreaAtmosphere` it takes the values of that area.
class VerticalFog : public CameraBehaviour, public FogBand {
    ENGINE_TYPE(VerticalFog, CameraBehaviour)

public:
    // Of several areas, the last one entered counts.
    void AddAreaAtmosphere(const Client::AreaAtmosphere& area);
    void RemoveAreaAtmosphere(const Client::AreaAtmosphere& area);

    void Show() const; // while a camera draws
    void Hide() const;

private:
    FogBand own, from, to;              // its own one, and those between which it blends
    float leftTime = -1, totalTime = 0; // of the blend, seconds; negative: there is none
    std::vector<const Client::AreaAtmosphere*> areas;

    void UpdateAtmosphere();
    void OnFrame() override;
    void OnBeforeRender() override { Show(); }
    void OnAfterRender() override { Hide(); }
};

// Shows the scene's only vertical fog to another camera.
class VerticalFogAttach : public CameraBehaviour {
    ENGINE_TYPE(VerticalFogAttach, CameraBehaviour)

    WeakRef<VerticalFog> fog;

    void OnStart() override;
    void OnBeforeRender() override;
    void OnAfterRender() override;
};

} // namespace Kestrom

namespace Client {

using namespace Engine;
using Kestrom::FogBand, Kestrom::VerticalFog;

// A trigger that changes the vertical fog to these values while somebody is inside.
class AreaAtmosphere : public ScriptBehaviour, public FogBand, public TriggerReceiver {
    ENGINE_TYPE(AreaAtmosphere, ScriptBehaviour)

public:
    WeakRef<VerticalFog> verticalFog; // without one that of the main camera
    float transmitTime = 0.5f;        // seconds until it is there

private:
    int enterCount = 0; // of colliders inside

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
};

} // namespace Client
