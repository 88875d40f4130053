/*
 * Shifts layers by the phone's tilt. OnStart notes each layer's resting position and the current
 * acceleration; OnFrame then eases the smoothed tilt and places every layer from its rest, not
 * from where it last stood, so shifts don't add up.
 */
#include "render/scene/GravitySensor.h"

#include "engine/platform/DeviceState.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"

namespace Client {

void GravitySensor::Node::Describe(TypeBuilder<Node>& type) { type.Field("rect", &Node::rect).Field("range", &Node::range); }

ENGINE_DESCRIBE(GravitySensor) {
    type.Field("speed", &GravitySensor::speed).Field("nodeList", &GravitySensor::nodeList);
    AfterCopy<GravitySensor, [](GravitySensor&, const GravitySensor& source, const Copies& copies) { // its layers begin at rest
        for (const Node& node : source.nodeList)
            if (Transform* layer = copies.Of(node.rect); layer && node.pos) layer->SetLocalPosition(*node.pos);
    }>();
}

void GravitySensor::OnStart() {
    for (Node& node : nodeList)
        if (node.rect) node.pos = node.rect->GetLocalPosition();
    lastAcc = DeviceState::acceleration;
}

void GravitySensor::OnFrame() {
    const Vector3& now = DeviceState::acceleration;
    // A sideways pull of 0.1 or less counts as lying flat, as 0.01 is its square; the layers then
    // drift back to rest.
    const bool isFlat = now.x * now.x + now.y * now.y <= 0.01f;
    lastAcc = Maths::Lerp(lastAcc, isFlat ? Vector3::zero : now, Time::GetDeltaTime() * speed);
    // Keeps a hard shake from carrying a layer beyond its range.
    const float x = std::clamp(lastAcc.x, -1.0f, 1.0f), y = std::clamp(lastAcc.y, -1.0f, 1.0f);
    for (const Node& node : nodeList)
        if (node.rect && node.pos) node.rect->SetLocalPosition(*node.pos + Vector3{x * node.range.x, y * node.range.y, 0});
}

} // namespace Client
