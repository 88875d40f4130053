#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/text/Text.h"
#include "ui/layout/FlowLayoutGroup.h"

namespace Kestrom {

// Keeps the pieces of old paragraphs for new ones. Without a parent to put them below, it keeps nothing.
class RichTextPool {
public:
    using BackPoolCallback = Sys::Action<SceneObject*>; // gets objects that are no texts, which are destroyed otherwise

    void Set(Transform* newParent, BackPoolCallback callback);
    void Clear() { *this = {}; } // what waits stays where it is
    static void ClearAll();

    void Push(SceneObject& piece);
    Ref<SceneObject> Pop(std::string_view name); // active again; null if there is none

private:
    WeakRef<Transform> parent;
    BackPoolCallback backPool;
    std::vector<WeakRef<SceneObject>> items, newLines;

    std::vector<WeakRef<SceneObject>>* ListOf(std::string_view name);
};

// A paragraph of many pieces that flow in the rows of the layout beside it: runs of text, cut to fit, and objects between them.
class RichTextParagraph : public ScriptBehaviour {
    ENGINE_TYPE(RichTextParagraph, ScriptBehaviour)

public:
    Ref<UI::Text> textPrefab; // how the texts look

    void AddText(std::string_view text); // tags may reach over the ends of rows
    void AddObject(SceneObject& piece);
    void AddNewLine();
    void Clear();

protected:
    RichTextParagraph(RichTextPool& pool, std::string_view newLineName) : pool(pool), newLineName(newLineName) {}

private:
    RichTextPool& pool;
    const std::string newLineName;
    std::vector<Ref<SceneObject>> pieces;
    float rowWidth = 0;           // of the last row, with the gap behind it
    std::vector<std::string> due; // texts that came before it was shown first, when nobody knew how long its rows would be
    bool wasShown = false;

    void OnStart() override { wasShown = true, AddDue(); }
    FlowLayoutGroup* GetLayout() const { return GetComponent<FlowLayoutGroup>(); }
    FlowLayoutGroup* GetSettledLayout() const;
    void AddDue();
    void AddCut(std::string_view text);
    void Add(SceneObject& piece, float width);
    void AddRun(std::u16string_view text, float width);
    float GetLineHeight() const;
};

class RichTextGroup : public RichTextParagraph {
    ENGINE_TYPE(RichTextGroup, RichTextParagraph)

public:
    static inline RichTextPool pool;

    RichTextGroup() : RichTextParagraph(pool, "RichTextNewLine") {}
};

// Like `RichTextGroup`, but with a pool of its own, which does not keep line ends.
class RichTextGroup2 : public RichTextParagraph {
    ENGINE_TYPE(RichTextGroup2, RichTextParagraph)

public:
    static inline RichTextPool pool;

    RichTextGroup2() : RichTextParagraph(pool, "NewLine") {}
};

} // namespace Kestrom
