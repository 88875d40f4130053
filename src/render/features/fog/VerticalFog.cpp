/*
 * Blends a band of fog between areas and shows it only while certain cameras draw. An
 * AreaAtmosphere counts the colliders inside it and reports to its VerticalFog on the first entry
 * and the last exit. The fog keeps a list of such areas, aims at the values of the newest, and
 * OnFrame moves its own values there step by step. Show and Hide bracket the drawing of a camera,
 * since the keyword and values are global and would otherwise reach other cameras too.
 * VerticalFogAttach makes the same two calls around another camera.
 */
#include "render/features/fog/VerticalFog.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/shader/ShaderProperties.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Triggers.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Kestrom {

ENGINE_DESCRIBE(VerticalFog) {
    type.Field("color", &VerticalFog::color)
        .Field("density", &VerticalFog::density)
        .Field("top", &VerticalFog::top)
        .Field("bottom", &VerticalFog::bottom);
}

static void SetKeyword(bool isOn) { GlobalProperties::Get().SetKeyword("ENABLE_VERTICAL_FOG", isOn); }

void VerticalFog::Show() const {
    if (!IsActiveAndEnabled()) return;
    SetKeyword(true);
    GlobalProperties::Get().SetColor("_VerticalFogColor", color);
    GlobalProperties::Get().SetVector("_VerticalFogParam", {density, top, bottom, 0});
}

// Unlike Show, it does not ask whether the fog is active. A fog disabled between the two calls
// thus still takes its keyword back.
void VerticalFog::Hide() const { SetKeyword(false); }

void VerticalFog::AddAreaAtmosphere(const Client::AreaAtmosphere& area) {
    // Half a way back from red to blue, the current values are purple. Saving those as its own
    // would lose the blue for good, so they are saved only at rest.
    if (areas.empty() && leftTime < 0) own = *this; // else it is still on its way back
    areas.push_back(&area);
    UpdateAtmosphere();
}

void VerticalFog::RemoveAreaAtmosphere(const Client::AreaAtmosphere& area) {
    // AreaAtmosphere also calls this on being disabled with nobody inside. If nothing was erased,
    // a running blend must not start anew.
    if (std::erase(areas, &area)) UpdateAtmosphere();
}

void VerticalFog::UpdateAtmosphere() {
    // Starting from the current values avoids a jump, even if another blend was still under way.
    from = *this;
    to = own;
    if (!areas.empty()) {
        to = *areas.back();
        // Set only when there is an area to go to, so the way back to its own values takes as long
        // as the blend before it.
        totalTime = areas.back()->transmitTime;
    }
    leftTime = totalTime;
}

void VerticalFog::OnFrame() {
    if (leftTime < 0) return;
    leftTime -= Time::GetDeltaTime();
    // With 0.5 s in total and 0.2 s left, this is 1 - 0.4 = 0.6. At the end it is exactly 1, which
    // also keeps a total of 0 from being a divisor.
    const float part = leftTime > 0 ? 1 - leftTime / totalTime : 1;
    static_cast<FogBand&>(*this) = {Maths::Lerp(from.color, to.color, part), Maths::Lerp(from.density, to.density, part),
                                    Maths::Lerp(from.top, to.top, part), Maths::Lerp(from.bottom, to.bottom, part)};
    // A negative time marks rest, for OnFrame and for AddAreaAtmosphere, even if the time ran out
    // at exactly 0.
    if (part == 1) leftTime = -1;
}

ENGINE_DESCRIBE(VerticalFogAttach) {}

void VerticalFogAttach::OnStart() {
    const auto fogs = FindObjectsOfType<VerticalFog>();
    // With several fogs none is taken, and each of them is logged instead.
    if (fogs.size() == 1) fog = fogs[0];
    if (fogs.size() > 1)
        for (const VerticalFog* one : fogs) Debug::LogError(Format("Single VerticalFog Expected! Multi In{0}", one->GetName()), one);
}

void VerticalFogAttach::OnBeforeRender() {
    if (fog) fog->Show();
}

void VerticalFogAttach::OnAfterRender() {
    if (fog) fog->Hide();
}

} // namespace Kestrom

namespace Client {

// The names for the fields differ from the members: `vfogStartHeight` is the top, where the fog
// begins, and `vfogEndHeight` the bottom.
ENGINE_DESCRIBE(AreaAtmosphere) {
    type.Field("verticalFog", &AreaAtmosphere::verticalFog)
        .Field("vfogColor", &AreaAtmosphere::color)
        .Field("vfogDensity", &AreaAtmosphere::density)
        .Field("vfogStartHeight", &AreaAtmosphere::top)
        .Field("vfogEndHeight", &AreaAtmosphere::bottom)
        .Field("transmitTime", &AreaAtmosphere::transmitTime);
}

void AreaAtmosphere::OnStart() {
    sceneObject->layer = GameLayers::Default;
    if (verticalFog || !Camera::Main()) return;
    verticalFog = Camera::Main()->GetComponent<VerticalFog>();
    // Makes up for visitors who were counted while the fog was still unknown.
    if (enterCount && verticalFog) verticalFog->AddAreaAtmosphere(*this);
}

// Visitors may have entered while it was disabled.
void AreaAtmosphere::OnEnable() {
    enterCount = Triggers::CountVisitors(*sceneObject);
    if (enterCount && verticalFog) verticalFog->AddAreaAtmosphere(*this);
}

void AreaAtmosphere::OnTriggerEnter(Collider&) {
    // Two colliders that enter and leave make the count 1, 2, 1, 0. The fog hears of the first and
    // the last change only.
    if (enterCount++ == 0 && verticalFog) verticalFog->AddAreaAtmosphere(*this);
}

void AreaAtmosphere::OnTriggerExit(Collider&) {
    // An exit without a counted entry leaves the count at 0 instead of making it negative.
    if (enterCount > 0 && --enterCount == 0 && verticalFog) verticalFog->RemoveAreaAtmosphere(*this);
}

// It is not notified of exits while it is disabled.
void AreaAtmosphere::OnDisable() {
    enterCount = 0;
    // The fog keeps plain pointers to areas, so this one has to be off its list before it is
    // destroyed.
    if (verticalFog) verticalFog->RemoveAreaAtmosphere(*this);
}

} // namespace Client
