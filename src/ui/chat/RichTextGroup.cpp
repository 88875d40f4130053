/*
 * Cuts text into runs that fit the rows of a flow layout and places them, with objects and line
 * ends between them, as children of that layout. Text passes through a waiting list, is measured
 * letter by letter, and becomes one text object for each run, with its open tags closed at a cut
 * and opened again in the next run. The paragraph keeps its own count of how full the last row is,
 * and this must agree with how the layout wraps, or the cuts land in the wrong place. Clearing
 * hands the pieces to a pool that paragraphs of the same class share.
 */
#include "ui/chat/RichTextGroup.h"

#include "engine/object/text/Format.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Debug.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/NeedComponent.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/text/TextTags.h"
#include "ui/chat/EmojiText.h"

namespace Kestrom {

ENGINE_DESCRIBE(RichTextParagraph) {
    type.Field("textPrefab", &RichTextParagraph::textPrefab);
    CopyNotes(&RichTextParagraph::pieces, &RichTextParagraph::rowWidth, &RichTextParagraph::due);
}
ENGINE_DESCRIBE(RichTextGroup) {}
ENGINE_DESCRIBE(RichTextGroup2) {}

static constexpr std::string_view itemName = "RichTextItem", pooledNewLineName = "RichTextNewLine";

// The pool.

void RichTextPool::Set(Transform* newParent, BackPoolCallback callback) {
    parent = newParent;
    backPool = std::move(callback);
}

// Clear drops the parent as well, so Push destroys what it gets until Set is called again.
void RichTextPool::ClearAll() {
    RichTextGroup::pool.Clear();
    RichTextGroup2::pool.Clear();
}

// A piece is sorted by its name alone. The line ends of RichTextGroup2 are called "NewLine", which
// matches neither list, so they are not kept.
std::vector<WeakRef<SceneObject>>* RichTextPool::ListOf(std::string_view name) {
    return name == itemName ? &items : name == pooledNewLineName ? &newLines : nullptr;
}

// An object with an unknown name goes to the callback, but only while there is a parent. A known
// piece is parked below the parent unless its list already holds 30, and what is left is
// destroyed.
void RichTextPool::Push(SceneObject& piece) {
    constexpr size_t most = 30;
    auto* list = parent ? ListOf(piece.name) : nullptr;
    if (parent && !list && backPool) return backPool(&piece);
    if (!list || list->size() >= most) return DestroyNow(&piece);
    piece.SetActive(false);
    piece.transform->SetParent(parent.Get(), false);
    list->push_back(&piece);
}

Ref<SceneObject> RichTextPool::Pop(std::string_view name) {
    auto* list = ListOf(name);
    // The references are weak, so a waiting piece may be gone by now. Such entries are dropped
    // until a living one turns up or the list is empty.
    while (list && !list->empty()) {
        const Ref<SceneObject> piece = list->back().Get();
        list->pop_back();
        if (!piece) continue;
        piece->SetActive(true);
        piece->transform->SetLocalPosition({});
        return piece;
    }
    return nullptr;
}

// Letters as they are drawn.

namespace {

// Measures letters at the size in which the canvas draws them and converts back to layout units.
// With font size 20 and scale 1.5 the font is asked for size 30, and an advance of 33 counts as
// 22.
class Ruler {
public:
    Ruler(const UI::Text& text, const Component& place) : text(text), font(*text.GetFont()) {
        const Canvas* canvas = Canvas::Of(place);
        scale = canvas ? canvas->GetScaleFactor() : 1;
        Use({});
    }
    void Use(const TextRun& run) {
        // A run without a size of its own has 0 here and takes that of the text.
        size = std::max(1, Maths::RoundToInt(static_cast<float>(run.size ? run.size : text.GetFontSize()) * scale));
        style = text.GetFontStyle() | run.style;
    }
    float WidthOf(std::u16string_view letter) {
        if (!font.GetCharacterInfo(Text16::CharacterAt(letter, 0), info, size, style))
            Debug::LogWarning(Format("Can not get character info: {0}, {1}", Text16::FromUnits(letter), font.name));
        return info.advance / scale;
    }

private:
    const UI::Text& text;
    Font& font;
    float scale;
    int size = 0;
    FontStyle style = FontStyle::Normal;
    CharacterInfo info;
};

// What may be a tag: "<...>" without further brackets.
std::u16string_view BracketsAt(std::u16string_view text, size_t start) {
    // A second "<" before the ">" rules the first one out: in "<a<b>" only "<b>" is found, once
    // the caller gets there.
    const size_t end = text[start] == '<' ? text.find_first_of(u"<>", start + 1) : text.npos;
    return end != text.npos && text[end] == '>' ? text.substr(start, end + 1 - start) : std::u16string_view();
}

// The tags that are still open at the end of a row, the outermost first.
class OpenTags {
public:
    explicit OpenTags(TextTags::Names names) : names(names) {}
    // "<color=red>", or "</color>", which also ends what was opened since. False for what the text shows as it stands, like "<3 you>".
    bool Read(std::u16string_view tag) {
        if (!tag.starts_with(u"</")) {
            if (!ArePartners(tag, EndOf(tag))) return false;
            open.emplace_back(tag);
            return true;
        }
        // The search starts at the innermost tag. With "<b>" and "<i>" open, "</b>" removes both,
        // since base() - 1 is the partner itself and everything behind it was opened later.
        const auto partner = std::find_if(open.rbegin(), open.rend(), [&](const std::u16string& other) { return ArePartners(other, tag); });
        if (partner == open.rend()) return false;
        open.erase(partner.base() - 1, open.end());
        return true;
    }
    std::u16string GetBegin() const {
        std::u16string all;
        for (const std::u16string& tag : open) all += tag;
        return all;
    }
    std::u16string GetEnd() const {
        std::u16string all;
        for (auto tag = open.rbegin(); tag != open.rend(); ++tag) all += EndOf(*tag);
        return all;
    }
    // Parses a single letter between the open tags and their ends. The letter stands at index
    // begin.size(), so the first run that reaches beyond that index is the one that covers it.
    TextRun GetLook() const {
        const std::u16string begin = GetBegin();
        for (const TextRun& run : TextTags::Parse(begin + u"x" + GetEnd()))
            if (run.start + run.length > static_cast<int>(begin.size())) return run;
        return {};
    }

private:
    const TextTags::Names names;
    std::vector<std::u16string> open;

    static std::u16string EndOf(std::u16string_view tag) {
        // Takes the name up to "=" or ">", so "<color=red>" gives "</color>".
        return u"</" + std::u16string(tag.substr(1, tag.find_first_of(u"=>") - 1)) + u">";
    }
    bool ArePartners(std::u16string_view begin, std::u16string_view end) const {
        // If both are understood as tags, the first run begins behind the opening one, at 3 for
        // "<b>x</b>". If they are plain text, it begins at 0.
        return TextTags::Parse(std::u16string(begin) + u"x" + std::u16string(end), names).front().start > 0;
    }
};

// A pooled text still looks as its last user left it, perhaps after another prefab. Whatever else
// a paragraph changes on its texts has to be reset here too.
void CopyLook(const UI::Text& from, UI::Text& to) {
    to.GetRectTransform()->SetSizeDelta(from.GetRectTransform()->GetSizeDelta());
    to.SetFont(from.GetFont());
    to.SetFontSize(from.GetFontSize());
    to.SetFontStyle(from.GetFontStyle());
    to.SetLineSpacing(from.GetLineSpacing());
    to.SetSupportRichText(from.GetSupportRichText());
    to.SetAlignment(from.GetAlignment());
    to.SetColor(from.GetColor());
    to.SetMaterial(from.GetMaterial());
    to.raycastTarget = from.raycastTarget;
}

} // namespace

// The paragraph.

FlowLayoutGroup* RichTextParagraph::GetSettledLayout() const {
    FlowLayoutGroup* layout = GetLayout();
    if (layout && pieces.empty()) UI::LayoutRebuilder::Settle(*layout->GetRectTransform()); // the window may be new
    return layout;
}

void RichTextParagraph::AddText(std::string_view text) {
    const FlowLayoutGroup* layout = GetLayout();
    // All of this must hold for a text to wait for OnStart. Without a layout nothing waits, and
    // AddCut drops the text.
    const bool isTooEarly = !wasShown && !IsAwake() && layout && layout->workingRowWidth <= 0;
    // Even a text that need not wait goes through the list, so that earlier ones stay before it.
    due.emplace_back(text);
    if (!isTooEarly) AddDue();
}

void RichTextParagraph::AddDue() {
    // The list is emptied before the first text is cut. A line break in a text leads through
    // AddNewLine back to here, and would add the same texts again without end.
    for (const std::string& text : std::exchange(due, {})) AddCut(text);
}

void RichTextParagraph::AddCut(std::string_view text) {
    const FlowLayoutGroup* layout = GetSettledLayout();
    if (!layout || !textPrefab || !textPrefab->GetFont()) return;
    const float wholeRow = layout->GetWorkingRowWidth();
    // With 180 of 300 used, 120 are left for the first run. The gap behind the last piece can
    // bring this to zero or below, and then the run starts a new row.
    float room = wholeRow - rowWidth, width = 0;
    if (room <= 0) room = wholeRow;

    Ruler ruler(*textPrefab, *this);
    OpenTags tags(Cast<EmojiTextSpace::EmojiText>(textPrefab.Get()) ? TextTags::Names::Any : TextTags::Names::Known); // it has more
    std::u16string run;
    // Each run has to be complete by itself: "<b>ab</b>" cut after the first letter becomes
    // "<b>a</b>" and "<b>b</b>".
    const auto end = [&] {
        AddRun(run + tags.GetEnd(), width);
        run = tags.GetBegin(), width = 0, room = wholeRow;
    };
    const std::u16string units = Text16::Units(text);
    for (size_t i = 0; i < units.size();) {
        if (units[i] == '\n') {
            end();
            AddNewLine();
            ++i;
            continue;
        }
        if (const std::u16string_view tag = BracketsAt(units, i); !tag.empty() && tags.Read(tag)) {
            run += tag;
            ruler.Use(tags.GetLook());
            i += tag.size();
            continue;
        }
        // A character above 0xFFFF takes two units, which must stay in the same run.
        const std::u16string_view letter = std::u16string_view(units).substr(i, Text16::CharacterAt(units, i) > 0xFFFF ? 2 : 1);
        const float letterWidth = ruler.WidthOf(letter);
        // A letter that would fill the room exactly already goes to the next run. If the run is
        // still empty, AddRun adds nothing and the letter is taken anyway, so a letter wider than
        // a row cannot stall the loop.
        if (room <= width + letterWidth) end();
        run += letter;
        width += letterWidth;
        i += letter.size();
    }
    AddRun(run + tags.GetEnd(), width);
}

void RichTextParagraph::AddRun(std::u16string_view text, float width) {
    // A run of nothing but tags has no width and needs no object.
    if (width <= 0) return;
    Ref<SceneObject> item = pool.Pop(itemName);
    if (item)
        CopyLook(*textPrefab, NeedComponent<UI::Text>(item));
    else {
        item = Instantiate(Ref<SceneObject>(textPrefab->sceneObject), GetLayout()->transform);
        // Push finds the right list by this name.
        item->name = itemName;
        item->SetActive(true);
    }
    UI::Text& shown = NeedComponent<UI::Text>(item);
    // The run is already cut to fit, so the box copied from the prefab must not wrap or clip it
    // again.
    shown.SetHorizontalOverflow(HorizontalWrapMode::Overflow);
    shown.SetVerticalOverflow(VerticalWrapMode::Overflow);
    shown.SetText(Text16::FromUnits(text));
    Add(*item, width);
}

// Adds a piece, and keeps count of the rows as the layout will make them.
void RichTextParagraph::Add(SceneObject& piece, float width) {
    const FlowLayoutGroup& layout = *GetLayout();
    piece.transform->SetParent(layout.transform, false);
    pieces.push_back(&piece);
    if (width <= 0) return;
    // With rows of 300, a gap of 8 and pieces of 100, the count goes 108, 216, and back to 108,
    // because 216 + 100 is too much.
    if (rowWidth + width > layout.GetWorkingRowWidth()) rowWidth = 0;
    rowWidth += width + layout.spacing.x;
}

void RichTextParagraph::AddObject(SceneObject& piece) {
    // Texts that still wait were added earlier and have to come before the object.
    AddDue();
    if (!GetSettledLayout()) return;
    constexpr float margin = 10; // of a label
    const auto* rectangle = Cast<RectTransform>(piece.transform);
    float width = rectangle ? rectangle->GetSizeDelta().x : 0;
    if (auto* label = piece.GetComponentInChildren<UI::Text>(); label && label->GetFont())
        width = std::max(width, margin + label->GetPreferredWidth());
    Add(piece, width);
}

void RichTextParagraph::AddNewLine() {
    AddDue();
    const FlowLayoutGroup* layout = GetSettledLayout();
    if (!layout) return;
    Ref<SceneObject> end = pool.Pop(newLineName);
    if (!end) end = SceneObject::Make(newLineName, layout->transform);
    auto& element = *end->GetOrAddComponent<UI::LayoutElement>();
    element.SetPreferredWidth(INFINITY);
    // In "a\\n\\nb" the first line end follows a letter and gets height 0, the second finds the
    // row empty and gets a full line.
    element.SetPreferredHeight(rowWidth > 0 ? 0 : GetLineHeight()); // an empty line is as high as others
    // The element asks for endless width, but 0 is passed so that Add leaves the count alone.
    Add(*end, 0);
    rowWidth = 0;
}

float RichTextParagraph::GetLineHeight() const {
    if (!textPrefab) return 0;
    const Canvas* canvas = Canvas::Of(*this);
    TextSettings settings = textPrefab->Settings({});
    settings.scaleFactor = canvas ? canvas->GetScaleFactor() : 1;
    return textPrefab->LayoutGenerator().GetPreferredSize({}, settings).y / settings.scaleFactor;
}

void RichTextParagraph::Clear() {
    due.clear();
    // The list is empty before the first piece is pushed, so a callback that looks at this
    // paragraph finds no old pieces. Being empty also makes the next addition settle the layout
    // again.
    for (const Ref<SceneObject>& piece : std::exchange(pieces, {}))
        if (piece) pool.Push(*piece);
    if (FlowLayoutGroup* layout = GetLayout()) layout->SetLastRowWidth(0);
    rowWidth = 0;
}

} // namespace Kestrom
