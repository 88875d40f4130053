#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/events/EventReceiver.h"
#include "engine/ui/text/Text.h"
#include "ui/chat/EmojiMarkup.h"

#include <map>

namespace EmojiTextSpace {

enum class LineMode { Top = 0, Middle = 1, Under = 2 }; // against the highest letter above the line
ENGINE_ENUM(LineMode, Top, Middle, Under)

// A text with emoji and links, written in the markup of `EmojiMarkup`. It is as large as what it shows, and only links take touches. Its
// material has the shader "ui/EmojiText" and the emoji atlas. New scales hold for the next text.
class EmojiText : public UI::Text, public EventSystems::EventReceiver {
    ENGINE_TYPE(EmojiText, UI::Text)

public:
    using ClickListener = Sys::Action<float, float>; // gets the place on the screen

    static void BuildEmojiLookUp(std::string_view emojiContent) { EmojiMarkup::BuildTable(emojiContent); }

    void SetText(std::string_view value) override;
    void Clear(); // the listeners, too

    void AddClickListener(const ClickListener& action, int index) { listeners[index] = action; } // in place of the button's former one
    void RemoveClickListener(int index) { listeners.erase(index); }
    std::vector<int> GetEmojiIndex() const; // the glyphs that emoji take, counted from behind the indent
    // Returns the number of the button that lies at this point.
    std::optional<int> FindButton(const Vector2& screen, const Camera* camera) const;

    Vector2 GetRectSize() const;
    float GetWorkingRowWidth() const { return _workingRowWidth; }
    float GetMinRowWidth() const { return _minRowWidth; }
    const Vector2& GetPadding() const { return _padding; }
    void SetPadding(const Vector2& value);
    void SetAutoPadding(bool does) {
        if (std::exchange(_autoPadding, does) != does) FitRect();
    }
    float GetIconScale() const { return _iconScale; }
    void SetIconScale(float value) { Set(_iconScale, std::max(value, 0.0f)); }
    void SetBigIconScale(float value) { Set(_bigIconScale, std::max(value, 0.0f)); }
    void SetLongIconScale(float value) { Set(_longIconScale, std::max(value, 0.0f)); }
    const Vector2& GetButtonScale() const { return _buttonScale; } // of the places that take touches
    void SetButtonScale(const Vector2& value) { _buttonScale = value; }
    void SetLineMode(LineMode value) { Set(_lineMode, value); }
    void SetLineScale(float value) { Set(_lineScale, value); }
    void SetLineOffset(float value) { Set(_lineOffset, value); }

    TextSettings Settings(const Vector2& extents) const override;
    void FillMesh(UI::MeshBuilder& mesh) override;
    bool IsRaycastValid(const Vector2& screen, Camera* camera) override { return FindButton(screen, camera).has_value(); }
    void MarkAll() override;

    void OnPointerClick(EventSystems::PointerEventData& data) override;
    void OnPointerDown(EventSystems::PointerEventData&) override {} // these two are not for what lies behind
    void OnPointerUp(EventSystems::PointerEventData&) override {}

protected:
    const std::string& GetShownText() const override { return markup.text; }

private:
    struct Underline;
    struct ButtonArea { // a button has one in each line
        int number;
        size_t line;
        int lastGlyph;
        Rect rect;
    };

    float _workingRowWidth = 200, _minRowWidth = 20; // without the padding
    LineMode _lineMode = LineMode::Under;
    float _lineScale = 0.5f; // of the height of "_"
    float _lineOffset = 0;   // pixels upwards
    float _iconScale = 1, _bigIconScale = 1, _longIconScale = 1;
    Vector2 _buttonScale = Vector2::one, _padding;
    bool _autoPadding = false;     // has no effect, except that a change fits the rectangle again
    int _firstLinePaddingLeft = 0; // glyphs

    EmojiMarkup markup;
    float measuredScale = 0; // of the canvas
    std::vector<ButtonArea> buttons;
    std::map<int, ClickListener> listeners;

    template <class T> void Set(T& field, T value) {
        if (std::exchange(field, value) != value) MarkVertices();
    }
    void OnCreate() override { ReadMarkup(); }
    void ReadMarkup();
    void KeepLongEmojisWhole();
    void FitRect();
    void AddButton(const MarkedGlyph& glyph, int first, int last, size_t line, const Rect& box);
    void FollowLine(UI::MeshBuilder& mesh, Underline& underline, const MarkedGlyph& glyph, int index, size_t line,
                    const UIVertex* corners) const;
    void AddLine(UI::MeshBuilder& mesh, const Underline& line) const;
};

} // namespace EmojiTextSpace
