#pragma once

#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/Text.h"

namespace Engine::UI {

// Shows the chosen option and, when clicked, a list of all.
class Dropdown : public Selectable {
    ENGINE_TYPE(Dropdown, Selectable)

public:
    struct Option { // as content has it
        std::string text;
        Ref<Sprite> image;

        static void Describe(TypeBuilder<Option>& type);
    };
    // Callers may change an option that they hold. That shows as soon as the choice or the list is shown again.
    class OptionData final : public Sys::Object, public Option {
        ENGINE_TYPE(OptionData, Sys::Object)

    public:
        explicit OptionData(std::string text = {}, Sprite* image = nullptr) : Option{std::move(text), image} {}
    };
    using Options = std::vector<Ref<OptionData>>;
    struct DropdownEvent : EngineEvent<int> {};

    DropdownEvent onValueChanged;

    const Options& GetOptions() const { return options; }
    void SetOptions(const Options& value);
    void AddOptions(const Options& more);
    void ClearOptions();
    int GetValue() const { return value; }
    void SetValue(int index);
    void SetValueWithoutNotify(int index);

    // The template is an inactive object below this one, with a toggle for an option somewhere below. The texts and images show the chosen
    // option and, below the template, one of the list.
    void SetTemplate(RectTransform* rectangle) { listTemplate = rectangle; }
    void SetCaptionText(Text* text);
    void SetItemText(Text* text) { itemText = text; }

    void Show();
    void Hide();
    bool IsShown() const { return static_cast<bool>(blocker); }

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData&) override { Show(); }
    void OnCancel(BaseEventData&) override { Hide(); }

protected:
    virtual Ref<SceneObject> CreateDropdownList(); // with everything in it
    virtual void DestroyDropdownList(SceneObject& object);
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DropdownItem;
    Options options;
    std::vector<Option> authored;
    int value = 0;
    Ref<RectTransform> listTemplate;
    Ref<Text> captionText, itemText;
    Ref<Image> captionImage, itemImage;
    Ref<SceneObject> list;    // until it has faded
    Ref<SceneObject> blocker; // behind the list, over all else: a click on it closes the list
    RoutineHandle fade;

    void BeforeStore();
    void AfterRestore();
    void ShowCaption();
    void Choose(int index);
    void AddItems(SceneObject& object);
    void FillItem(SceneObject& item, const SceneObject& source, const Option& option, int index);
    void KeepOnScreen(RectTransform& object) const;
    void MakeBlocker();
    Routine Fade(Ref<SceneObject> object, float from, float to);
    void RemoveList();
};

} // namespace Engine::UI
