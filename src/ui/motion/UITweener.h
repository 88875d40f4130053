#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/tween/Tween.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Client {

// Slides rectangles to their places whenever its object is shown.
class UITweener : public ScriptBehaviour {
    ENGINE_TYPE(UITweener, ScriptBehaviour)

public:
    enum class MoveTypeEnum { LeftToRight = 0, RightToLeft = 1, TopToDown = 2, DownToTop = 3 };

    struct Item {
        Ref<RectTransform> targetRect;
        MoveTypeEnum moveType = MoveTypeEnum::LeftToRight;
        uint32_t distance = 0; // that it comes from
        Tweening::Ease ease = Tweening::Ease::Linear, alphaEase = Tweening::Ease::Linear;
        bool isAlpha = false;  // fades in, too
        float moveTime = 0;    // seconds
        bool copyEase = false; // a note for authors

        static void Describe(TypeBuilder<Item>& type);
    };
    std::vector<Item> itemList;

private:
    class Slide;
    struct Place {
        Ref<RectTransform> target;
        Vector2 end, shown; // a layout may give it another end meanwhile

        static void Describe(TypeBuilder<Place>& type);
    };
    std::vector<Ref<Slide>> slides; // that have not arrived
    std::vector<Place> places;      // of what slides
    bool play = false;

    void TakeBack();
    void OnEnable() override { play = true; }
    void OnLateFrame() override;
    void OnDisable() override;
};
ENGINE_ENUM(UITweener::MoveTypeEnum, LeftToRight, RightToLeft, TopToDown, DownToTop)

} // namespace Client
