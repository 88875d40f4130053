#include "binding/Table.h"
#include "ui/motion/UIFollowDistance.h"
#include "ui/motion/UIFollowTarget.h"

namespace Client {

template <class T> static ClassTable<T>& BindFollower(ClassTable<T>& type) {
    return type.Function("CalculateScreenPosition", &ScreenFollower::CalculateScreenPosition)
        .Variable("Target", &ScreenFollower::target)
        .Variable("Canvas", &ScreenFollower::canvas);
}

static void Bind(ClassTable<UIFollowTarget>& type) { BindFollower(type).Variable("Offset", &UIFollowTarget::Offset); }
EXPOSE(ClassTable, UIFollowTarget)

static void Bind(ClassTable<Kestrom::UIFollowTarget>& type) { BindFollower(type).Variable("Camera", &ScreenFollower::gameCamera); }
EXPOSE(ClassTable, Kestrom::UIFollowTarget)

static void Bind(ClassTable<UIFollowDistance>& type) {
    type.Variable("MinDistance", &UIFollowDistance::GetMinDistance, &UIFollowDistance::SetMinDistance)
        .Variable("MaxDistance", &UIFollowDistance::GetMaxDistance, &UIFollowDistance::SetMaxDistance)
        .Variable("TargetTransform", &UIFollowDistance::GetTargetTransform, &UIFollowDistance::SetTargetTransform);
}
EXPOSE(ClassTable, UIFollowDistance)

static void Bind(ClassTable<UIAttachName>& type) { type.Fields("target parent"); }
EXPOSE(ClassTable, UIAttachName)

} // namespace Client
