/*
 * Lets scripts listen for clicks on the ground through ClickManager and set up clickable objects.
 */
#include "binding/RaycastHit.h"
#include "world/clicks/ClickManager.h"
#include "world/clicks/ClickableObject.h"

namespace Client {

static void Bind(ClassTable<ClickManager>& type) {
    // Constructs offers the delegate type under the name ClickGroundDelegate within this class.
    // EXPOSE_DELEGATE below spells the same name with the class in front, so the two strings have
    // to change together.
    type.Function("ListenClickGround", &ClickManager::ListenClickGround)
        .Function("UnlistenClickGround", &ClickManager::UnlistenClickGround)
        .Static("Instance", &ClickManager::Instance)
        .Constructs<ClickManager::ClickGroundDelegate>("ClickGroundDelegate");
}
EXPOSE(ClassTable, ClickManager)
EXPOSE_DELEGATE("ClickManager.ClickGroundDelegate", ClickManager::ClickGroundDelegate)

static void Bind(ClassTable<ClickableObject>& type) {
    type.Function("SetClickListener", &ClickableObject::SetClickListener).Function("SetClickable", &ClickableObject::SetClickable);
}
EXPOSE(ClassTable, ClickableObject)

} // namespace Client
