#pragma once

#include "engine/gui/Style.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Windows and controls for developers, drawn again in each pass:
//     if (Gui::Button("Send", {Gui::Width(100)})) Send();
// There is one pass a frame, in which all enabled components get `OnGui`; these functions work only there. Positions are in pixels from the
// top left. A control stands where the last pass has put it, so a new one appears with the second pass, and a window with the fourth.
// Presses on windows, controls, boxes and groups with a style do not reach the game below.
namespace Engine::Gui {

void Step();   // the pass of this frame, if any component wants one: over all that was drawn
void Forget(); // all windows and controls, with what was typed

struct Content {
    std::string_view text; // with the tags of texts on screens
    Texture* picture = nullptr;

    Content(std::string_view text) : text(text) {}
    Content(const char* text) : text(text) {}
    Content(const std::string& text) : text(text) {}
    Content(Texture* picture) : picture(picture) {}
};

// These stand in a column from the top left of the screen, the window, the area or the scroll view; or in the group that is open.
void Label(const Content& content, const Look& look = {});
bool Button(const Content& content, const Look& look = {}); // true in the pass of the release
bool Toggle(bool isOn, const Content& content, const Look& look = {});
int Toolbar(int selected, const std::vector<Content>& contents, const Look& look = {}); // none looks chosen past the end
std::string TextField(const std::string& text, const Look& look = {});
std::string TextArea(const std::string& text, const Look& look = {}); // of several lines
float Slider(float value, float min, float max, const Look& look = {}, const Style* thumb = nullptr);
void Space(float pixels);
void Stretch(); // takes all free space

// These stand at a rectangle of the window or the screen.
void LabelAt(const Rect& rect, const Content& content, const Style& style = GetSkin().label);
void BoxAt(const Rect& rect);
bool ButtonAt(const Rect& rect, const Content& content, const Style& style = GetSkin().button);
std::string TextFieldAt(const Rect& rect, const std::string& text);

// All that is drawn until the end of these objects' scopes lies in them.
class Scope {
public:
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

protected:
    Scope() = default;
    ~Scope();
};
struct Row : Scope {
    explicit Row(const Look& look = {});
};
struct Column : Scope {
    explicit Column(const Look& look = {});
};
struct Area : Scope {
    explicit Area(const Rect& rect, const Style* style = nullptr);
};
// Shows a part of larger content. Code may change the position, too; 9e9 scrolls to the end.
class Scroll : Scope {
public:
    explicit Scroll(Vector2& position, const Look& look = {});
    ~Scroll();

private:
    Vector2& position;
};

// Both return their rectangle, as dragged by the handle. Keep it, or drop it to pin the window. The second one grows to its content.
Rect Window(int id, const Rect& rect, std::string_view title, const std::function<void()>& content, const Style& style = GetSkin().window);
Rect LayoutWindow(int id, const Rect& rect, std::string_view title, const std::function<void()>& content,
                  const Style& style = GetSkin().window);
void DragHandle(const Rect& rect); // first in the window's content, in its space

struct Scale { // of all that is drawn meanwhile: also its places
    Scale(float x, float y);
    ~Scale();
    Scale(const Scale&) = delete;
    Scale& operator=(const Scale&) = delete;

private:
    const Vector2 former;
};
struct Tint { // multiplies the colours
    explicit Tint(const Color& color);
    ~Tint();
    Tint(const Tint&) = delete;
    Tint& operator=(const Tint&) = delete;

private:
    const Color former;
};

int FocusedControl();                // that gets the keys; 0: none
void SetFocusedControl(int control); // 0 takes the focus away, and the field shows the code's text again

} // namespace Engine::Gui
