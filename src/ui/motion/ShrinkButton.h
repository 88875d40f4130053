#pragma once

#include "engine/tween/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/Leaving.h"

#include <list>

namespace Client {

// Unfolds a row of entries while the toggle beside it is on.
class ShrinkButton : public ScriptBehaviour {
    ENGINE_TYPE(ShrinkButton, ScriptBehaviour)

public:
    struct ShrinkTransList {
        Ref<SceneObject> sceneObj; // gets wider
        Ref<SceneObject> move;     // slides out of it
        Ref<SceneObject> redPoint; // its dot

        static void Describe(TypeBuilder<ShrinkTransList>& type);
    };

    int normalWidth = 0; // of an open entry
    int spaceing = 0;    // that closed ones make up for
    float changeTime = 0.5f;
    Ref<SceneObject> redPoint; // the dot of the whole row: shown if an entry has one
    std::vector<ShrinkTransList> transList;

    void ClearTween(); // stops all where they are
    void CheckRedPoint();
    bool GetRedPoint() const;

private:
    std::vector<Ref<Tweening::Tween>> tweenList;
    std::list<EventSystems::Leaving> leaving; // entries that slide back

    void OnToggle(bool isOn);
    void Show(bool isOn);
    void Slide(RectTransform& rectangle, RectTransform& move, bool isOn);
    void FadeEntries();
    void HideEntries();
    void OnStart() override;
    void OnDestroy() override { ClearTween(); }
};

} // namespace Client
