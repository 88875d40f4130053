/*
 * Moves an element from one culling root to another; it counts as visible until the new root,
 * which notifies it on joining, says otherwise.
 */
#include "world/actors/MoveableObjCullingElement.h"

namespace Client {

ENGINE_DESCRIBE(MoveableObjCullingElement) {}

void MoveableObjCullingElement::SetCullingRoot(MoveableObject* root) {
    if (cullingRoot && cullingRoot->HasCullingObj(*this)) cullingRoot->RemoveCullingObj(*this); // `Reset` has forgotten it
    isVisible = true;
    cullingRoot = root;
    if (root) root->AddCullingObj(*this);
}

} // namespace Client
