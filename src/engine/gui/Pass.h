#pragma once

#include "engine/gui/Gui.h"
#include "engine/gui/Layer.h"
#include "engine/gui/Layout.h"

namespace Engine::Gui {

// A window, or the screen itself.
struct Pane {
    const int id;
    const std::string title;
    Node root{Node::Kind::Area};
    Layer layer;
    Rect pixels;         // on the screen
    int order = 0;       // the highest lies on top
    int passes = 0;      // in which it has been there without a break
    bool isOpen = false; // in this pass
    Vector2 way;         // that its handle was dragged in this pass

    static constexpr int toSettle = 3; // passes until all has its place
    bool IsSeen() const { return passes >= (id < 0 ? 1 : toSettle); }
};

struct Control {
    Node& node;
    Rect rect; // on the screen, in the units of the scale
    bool isSeen;
};
struct Touched {
    bool isOver, isHeld, isClicked;
};

// What all controls of a pass share.
struct Pass {
    struct Open {
        Node* group;
        Vector2 origin; // from which the places of its children count
        Rect clip;      // pixels
    };

    static inline std::vector<std::unique_ptr<Pane>> panes; // the first one is the screen
    static inline Pane *pane = nullptr, *pointed = nullptr; // that is drawn; under the finger
    static inline bool isForgotten = false;                 // when the pass ends
    static inline std::vector<Open> open;
    static inline Vector2 scale = {1, 1};
    static inline Color tint = Color::white;
    static inline Vector2 pointer, wheel; // pixels from the top left; notches that nobody has taken
    static inline bool wentDown = false, wentUp = false;
    static inline int active = 0;            // the control under the pressing finger
    static inline std::vector<Rect> covered; // pixels that the game below gets no presses on

    static void Begin();
    static void End();
    static Pane& Find(int id, std::string_view title);
    static void OpenPane(Pane& wanted, const Rect& rect, const RectOffset& edges);
    static void ClosePane(bool fits); // fits: grows to its content
    static void OpenGroup(Node& group, const Look& look);
    static void CloseGroup();

    static Control Add(Node::Kind kind, const Style& style, const Look& look = {});
    static Control AddAt(Node::Kind kind, const Rect& rect);
    static void Ask(Node& node, const Vector2& least, const Vector2& wanted, const Style& style, const Look& look);
    static Vector2 GetPointer() { return {pointer.x / scale.x, pointer.y / scale.y}; }
    static void Cover(const Rect& rect);
    static bool IsOver(const Rect& rect); // the pointer is
    static Touched Touch(const Rect& rect, int id, bool isSeen);

    static Rect ToPixels(const Rect& rect);
    static Rect ToClip(const Rect& rect); // within the group that is open
    static Font& GetFont() { return *Font::BuiltIn(); }
    static TextSettings& SettingsOf(const Style& style, const Color& color, const Vector2& room); // good until the next call
    static void Fill(const Rect& rect, const Color& color);
    static void DrawPicture(const Rect& rect, Texture& picture);
    static void DrawState(const Rect& rect, const StyleState& state);
    static Vector2 Measure(Node& node, std::string_view text, const TextSettings& settings); // pixels, as `TextGenerator` does
    static void DrawText(Node& node, std::string_view text, const TextSettings& settings, const Vector2& corner, const Rect& room);
    static void DrawLetters(const TextGenerator& text, const Vector2& corner, const Rect& room); // corner, room: pixels
    static void DrawContent(const Control& control, const Content& content, const Style& style, const StyleState& state);
};

} // namespace Engine::Gui
