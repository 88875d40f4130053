#pragma once

#include "core/Singleton.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Client {

// A rectangle of the game's screens that lies below the developer windows and takes the fingers that would go through them. The first scene
// has it as "GameRoot/UILayer/RuntimeGUIBlock/Block", fixed to the top left of its canvas.
class RuntimeGUIBlock : public Kestrom::Singleton<RuntimeGUIBlock> {
    ENGINE_TYPE(RuntimeGUIBlock, Kestrom::Singleton<RuntimeGUIBlock>)

public:
    void Init(bool isActive);                         // finds that of a new game
    void ShowRect(const Rect& rect, float scale = 1); // of a window, in each pass
    void ShowIcon(const Rect& rect, float scale);     // counts only while there is no window, as there is a game between the two
    void Place();                                     // around all windows of this pass

private:
    WeakRef<RectTransform> block;
    std::optional<Rect> covered, icon; // pixels from the top left
};

} // namespace Client
