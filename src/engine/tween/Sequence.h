#pragma once

#include "engine/tween/Tween.h"

namespace Tweening {

// Tweens and calls on one time line. The frame no longer moves tweens that were added: the sequence does, event by event, so that large
// steps do the same as small ones. Only where a step has thousands of rounds, some of them are left out.
//
// It also ends when nothing is left that it could move. While it plays to an end it goes on, as somebody may wait for its calls.
class Sequence : public Tween {
    ENGINE_TYPE(Sequence, Tween)

public:
    Sequence() : Tween(Ease::Linear) {} // an ease bends the whole time line

    void Append(Tween& tween) { Insert(length, tween); }
    void Join(Tween& tween) { Insert(lastStart, tween); } // beside the last one that was added
    void Insert(double at, Tween& tween);
    void AppendInterval(float seconds);
    void PrependInterval(float seconds); // moves all
    void AppendCallback(TweenCallback<> callback) { InsertCallback(length, std::move(callback)); }
    void PrependCallback(TweenCallback<> callback); // before all others at the start
    void InsertCallback(double at, TweenCallback<> callback);

private:
    struct Item {
        double start, end;
        Ref<Tween> tween; // else a call
        TweenCallback<> callback;
        bool isDue = true; // time has been elsewhere since it had its turn, or has jumped to it
    };
    struct Course {
        bool isPlaying, isBackwards;
    };
    static constexpr int64_t MostAtOnce = 10000; // moves and calls of one step

    std::vector<Item> items; // by start, then as added
    double lastStart = 0;
    int64_t effort = 0; // of one cycle
    int64_t cycle = 0;
    double time = 0; // in this cycle

    void Add(Item item, bool first = false);
    void Show(Calls calls) override;
    void Renew() override;
    bool EndWithTarget() override;
    void OnKilled() override;
    void Sweep() override;
    void Release() override;
    int64_t Effort() const override { return std::min(effort * loops, MostAtOnce); }

    double Bend(double at) const;
    void LeaveOut(int64_t last); // cycles on the way to this one, if there are too many
    bool PlayTo(double to);      // false if something took over, paused or turned it on the way
    Course GetCourse() const;
    bool HasLeft(const Course& course) const;
    double NextStop(double to) const;
    void MoveItems(double to, bool forward, Calls calls);
    void MoveItem(Item& item, double to, bool forward, Calls calls);
};

} // namespace Tweening
