#include "engine/ui/controls/ScrollRect.h"

#include "engine/input/Input.h"
#include "engine/platform/Time.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(ScrollRect) {
    type.Field("content", &ScrollRect::content)
        .Field("viewport", &ScrollRect::viewport)
        .Field("horizontal", &ScrollRect::horizontal)
        .Field("vertical", &ScrollRect::vertical)
        .Field("movementType", &ScrollRect::movementType)
        .Field("elasticity", &ScrollRect::elasticity)
        .Field("inertia", &ScrollRect::inertia)
        .Field("decelerationRate", &ScrollRect::decelerationRate)
        .Field("scrollSensitivity", &ScrollRect::scrollSensitivity)
        .Field("horizontalScrollbar", &ScrollRect::horizontalScrollbar)
        .Field("verticalScrollbar", &ScrollRect::verticalScrollbar)
        .Field("horizontalScrollbarVisibility", &ScrollRect::horizontalScrollbarVisibility)
        .Field("verticalScrollbarVisibility", &ScrollRect::verticalScrollbarVisibility)
        .Field("onValueChanged", &ScrollRect::onValueChanged)
        .Requires<RectTransform>();
}

static constexpr float Vector2::*axes[] = {&Vector2::x, &Vector2::y};

static std::vector<ScrollRect*> switchedOn;

void ScrollRect::OnEnable() {
    switchedOn.push_back(this);
    told.reset();
    ListenToBars(true);
}

void ScrollRect::OnDisable() {
    std::erase(switchedOn, this);
    fingers.clear();
    velocity = {};
    ListenToBars(false);
}

// Where the content lies.

ScrollRect::Spans ScrollRect::Measure() const {
    if (!content) return {};
    const Rect view = GetView().GetRect(), whole = content->GetRect();
    const Vector3 scale = content->GetLocalScale();
    Vector2 start = Maths::Scale(whole.GetMin(), {scale.x, scale.y}) - view.GetMin();
    for (const Transform* ancestor = content.Get(); ancestor && ancestor != &GetView(); ancestor = ancestor->GetParent()) {
        const Vector3 position = ancestor->GetLocalPosition();
        start += {position.x, position.y};
    }
    const Vector2& pivot = content->GetPivot();
    return {Span{start.x, whole.width * scale.x, view.width, pivot.x}, Span{start.y, whole.height * scale.y, view.height, pivot.y}};
}

void ScrollRect::Move(const Vector2& way) { content->SetAnchoredPosition(content->GetAnchoredPosition() + way); }

float ScrollRect::GetNormalized(int axis) const {
    const auto& wish = wishes[static_cast<size_t>(axis)];
    if (wish && content && content->GetAnchoredPosition() == wishedAt) return *wish;
    const Span span = Measure()[static_cast<size_t>(axis)];
    return span.IsLonger() ? -span.start / (span.length - span.room) : static_cast<float>(axis);
}

void ScrollRect::SetNormalized(int axis, float value) {
    if (!content || !std::isfinite(value)) return;
    if (content->GetAnchoredPosition() != wishedAt) wishes = {};
    wishedAt = content->GetAnchoredPosition();
    wishes[static_cast<size_t>(axis)] = value;
    velocity.*axes[axis] = 0;
    if (!LayoutRebuilder::IsDue(*content)) MoveToWishes();
}

void ScrollRect::MoveToWishes() {
    const auto places = std::exchange(wishes, {});
    if ((!places[0] && !places[1]) || !content || content->GetAnchoredPosition() != wishedAt) return;
    const Spans spans = Measure();
    Vector2 way;
    for (size_t i = 0; i < 2; ++i)
        if (places[i] && spans[i].IsLonger()) way.*axes[i] = *places[i] * (spans[i].room - spans[i].length) - spans[i].start;
    Move(way);
}

// Dragging. The last finger that began leads; when it leaves, the one before does.

bool ScrollRect::FindFinger(const PointerEventData& data, const Vector2& position, Vector2& point) const {
    return RectTransformUtility::ScreenPointToLocalPointInRectangle(GetView(), position, data.GetPressEventCamera(), point);
}

// Returns where the content begins if a finger pulls it to `start`. Beyond an elastic edge it follows less and less: by 0.55 d at first, if
// the finger is d units off, and never by more than the view is wide.
float ScrollRect::Yield(const Span& span, float start) const {
    if (movementType == MovementType::Unrestricted) return start;
    const float edge = span.ToRest(start), off = start - edge;
    if (movementType == MovementType::Clamped || span.room <= 0) return edge;
    return edge + std::copysign(span.room * (1 - 1 / (UiNumbers::elasticGive * std::abs(off) / span.room + 1)), off);
}

// The reverse of `Yield`: returns where a finger must pull the content so that it begins at `start`.
float ScrollRect::Unyield(const Span& span, float start) const {
    const float edge = span.ToRest(start), off = start - edge;
    if (movementType != MovementType::Elastic || span.room <= 0) return start;
    const float part = std::min(std::abs(off) / span.room, 0.99f);
    return edge + std::copysign(span.room * (1 / (1 - part) - 1) / UiNumbers::elasticGive, off);
}

void ScrollRect::OnInitializePotentialDrag(PointerEventData& data) {
    if (data.button == PointerEventData::InputButton::Left) velocity = {};
}

void ScrollRect::OnBeginDrag(PointerEventData& data) {
    ScrollRect::OnEndDrag(data); // components that pass drags on may have sent the end of the last one to another list
    // The way to the threshold does not count. In a slow frame the finger has gone on far behind it.
    const float behind = Maths::Distance(data.position, data.pressPosition) - Input::DragThreshold();
    const Vector2 start = data.position - Maths::ClampMagnitude(data.delta, std::max(behind, 0.0f));
    Vector2 at;
    if (data.button == PointerEventData::InputButton::Left && IsActive() && FindFinger(data, start, at))
        fingers.push_back({data.pointerId, at});
}

// Starts from where the content is now, as code may have moved it: endless lists do.
void ScrollRect::OnDrag(PointerEventData& data) {
    Vector2 at;
    const auto finger = std::ranges::find(fingers, data.pointerId, &Finger::id);
    if (finger == fingers.end() || !content || !FindFinger(data, data.position, at)) return;
    const Vector2 pull = at - std::exchange(finger->at, at);
    if (finger + 1 != fingers.end()) return;
    const auto follow = [&](const Span& span, float by) { return Yield(span, Unyield(span, span.start) + by) - span.start; };
    const Spans spans = Measure();
    const Vector2 way = {horizontal ? follow(spans[0], pull.x) : 0, vertical ? follow(spans[1], pull.y) : 0};
    Move(way);
    dragged += way;
}

// The content takes over a sixth of the finger's speed in each frame, at 60 a second.
static float Follow(float speed, float finger, float seconds) { return Maths::Lerp(finger, speed, std::pow(5 / 6.0f, 60 * seconds)); }

// The last way counts at once, as other components ask for the speed in their own `OnEndDrag`.
void ScrollRect::OnEndDrag(PointerEventData& data) {
    const bool hasLeft = std::erase_if(fingers, [&](const Finger& finger) { return finger.id == data.pointerId; });
    const float seconds = Time::GetUnscaledDeltaTime() / 2; // it has left some time in this frame, so that a short way slows nothing down
    if (!hasLeft || IsDragged() || seconds <= 0) return;
    for (float Vector2::*const axis : axes) {
        float& speed = velocity.*axis;
        const float finger = dragged.*axis / seconds;
        if (finger * speed < 0 || std::abs(finger) > std::abs(speed)) speed = Follow(speed, finger, seconds);
    }
}

void ScrollRect::OnScroll(PointerEventData& data) {
    if (!IsActive() || !content) return;
    Vector2 way = Vector2{-data.scrollDelta.x, -data.scrollDelta.y} * (UiNumbers::wheelNotch * scrollSensitivity);
    if (!vertical && way.x == 0) way.x = -way.y; // a plain wheel turns what lies in a row, too
    const Spans spans = Measure();
    const auto bound = [&](const Span& span, float start) {
        return (movementType == MovementType::Unrestricted ? start : span.ToRest(start)) - span.start;
    };
    Move({horizontal ? bound(spans[0], spans[0].start + way.x) : 0, vertical ? bound(spans[1], spans[1].start + way.y) : 0});
}

// Gliding.

// The way back to an elastic edge from `off` units away: a critically damped spring. `decay` is about e^-x.
float ScrollRect::Return(float off, float& speed, float seconds) const {
    const float pull = 2 / std::max(elasticity, 1e-4f), x = pull * seconds;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float way = (speed + pull * off) * seconds, left = (off + way) * decay;
    speed = (speed - pull * way) * decay;
    const bool isAcross = left * off < 0, isAtRest = std::abs(left) < UiNumbers::restDistance && std::abs(speed) < UiNumbers::restSpeed;
    if (!isAcross && !isAtRest) return left;
    speed = 0;
    return 0;
}

float ScrollRect::GetFall() const { return -std::log(std::clamp(decelerationRate, 1e-6f, 0.999f)); }

float ScrollRect::GetWaySince(float speed, float Vector2::*axis) const {
    const float now = velocity.*axis, way = std::max(speed - std::abs(now), 0.0f) / GetFall();
    return std::copysign(std::min(way, std::abs(glided.*axis)), now);
}

// Returns where the content begins after that time. The speed falls by the rate each second, and the way is its integral.
float ScrollRect::Glide(const Span& span, float& speed, float seconds) const {
    constexpr float tolerance = 0.01f; // of sums of positions
    const float edge = movementType == MovementType::Unrestricted ? span.start : span.ToRest(span.start), off = span.start - edge;
    if (movementType == MovementType::Elastic && std::abs(off) > tolerance) return edge + Return(off, speed, seconds);
    if (!inertia || std::abs(speed) < UiNumbers::restSpeed) speed = 0;
    if (speed == 0) return std::abs(off) > tolerance ? edge : span.start;
    const float fall = GetFall(), left = std::exp(-fall * seconds);
    const float start = span.start + speed * (1 - left) / fall;
    speed *= left;
    if (std::abs(speed) < UiNumbers::restSpeed) speed = 0;
    if (movementType != MovementType::Clamped || span.ToRest(start) == start) return start;
    speed = 0;
    return span.ToRest(start);
}

void ScrollRect::GlideFor(float seconds) {
    const Spans spans = Measure();
    Vector2 way;
    for (size_t i = 0; i < 2 && seconds > 0; ++i) {
        float& speed = velocity.*axes[i];
        if (!(i == 0 ? horizontal : vertical) || !std::isfinite(speed))
            speed = 0;
        else if (IsDragged())
            speed = Follow(speed, dragged.*axes[i] / seconds, seconds);
        else if (dragged.*axes[i] == 0)
            way.*axes[i] = Glide(spans[i], speed, seconds) - spans[i].start;
    }
    dragged = {};
    glided = way;
    if (way.x != 0 || way.y != 0) Move(way);
}

void ScrollRect::Step(float seconds) {
    if (!content) return;
    MoveToWishes();
    const Rect room = GetView().GetRect();
    if (told && (room.width != (*told)[0].room || room.height != (*told)[1].room)) {
        secondsDue = seconds;
        glided = {};
    } else {
        GlideFor(seconds);
    }
    const Spans spans = Measure();
    if (told == spans) return;
    told = spans;
    ShowBars(spans);
    onValueChanged.Invoke(GetNormalizedPosition());
}

void ScrollRect::StepAll() {
    static std::vector<WeakRef<ScrollRect>> now; // listeners may change the list
    now.assign(switchedOn.begin(), switchedOn.end());
    for (const WeakRef<ScrollRect>& view : now)
        if (view && view->IsActive()) view->Step(Time::GetUnscaledDeltaTime());
}

// Scrollbars.

static void Listen(Scrollbar* bar, const Scrollbar::ScrollEvent::Listener& listener, bool does) {
    if (!bar) return;
    if (does)
        bar->onValueChanged.AddListener(listener);
    else
        bar->onValueChanged.RemoveListener(listener);
}

void ScrollRect::ListenToBars(bool does) {
    Listen(horizontalScrollbar.Get(), Bind<&ScrollRect::SetHorizontalNormalizedPosition>(*this), does);
    Listen(verticalScrollbar.Get(), Bind<&ScrollRect::SetVerticalNormalizedPosition>(*this), does);
}

void ScrollRect::SetBar(Ref<Scrollbar>& bar, Scrollbar* value) {
    if (IsAwake()) ListenToBars(false);
    bar = value;
    if (IsAwake()) ListenToBars(true);
    told.reset();
}

static void Show(Scrollbar* bar, float value, float size, bool isOnlyIfNeeded) {
    if (!bar) return;
    bar->SetWithoutNotify(value, size);
    if (isOnlyIfNeeded) bar->sceneObject->SetActive(size < 1);
}

void ScrollRect::ShowBars(const Spans& spans) {
    const auto sizeOf = [](const Span& span) { return span.IsLonger() ? span.room / span.length : 1; };
    const Vector2 position = GetNormalizedPosition();
    Show(horizontalScrollbar.Get(), position.x, sizeOf(spans[0]), horizontalScrollbarVisibility == ScrollbarVisibility::IfNeeded);
    Show(verticalScrollbar.Get(), position.y, sizeOf(spans[1]), verticalScrollbarVisibility == ScrollbarVisibility::IfNeeded);
}

void ScrollRect::FollowLayout() {
    for (size_t i = 0; i < switchedOn.size(); ++i) {
        ScrollRect& view = *switchedOn[i];
        view.MoveToWishes();
        if (const float seconds = std::exchange(view.secondsDue, 0); seconds > 0 && view.content) view.GlideFor(seconds);
        if (!view.content || !view.told || (!view.horizontalScrollbar && !view.verticalScrollbar)) continue;
        const Spans spans = view.Measure();
        const auto isResized = [&](size_t axis) {
            return spans[axis].length != (*view.told)[axis].length || spans[axis].room != (*view.told)[axis].room;
        };
        if (isResized(0) || isResized(1)) view.ShowBars(spans);
    }
}

} // namespace Engine::UI
