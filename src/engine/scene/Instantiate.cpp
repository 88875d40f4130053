/*
 * Copies an object with all below it, or a single asset, in passes over two parallel lists, where
 * `copies[i]` belongs to `sources[i]`. All copies are created first, so that fields copied
 * afterwards can refer to any of them; the hooks of the types run before and after that, and state
 * is taken over last. `Place` drives this, then joins the copy to its parent or scene, sets its
 * pose and wakes it. As waking runs callbacks that may copy again, a shared stack of waking copies
 * serves to stop endless nesting.
 */
#include "engine/scene/Instantiate.h"

#include "engine/scene/CopyPlan.h"
#include "engine/scene/LoadedScene.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/ScriptableObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine {

// A copy in progress. While fields are copied, the header of each source object holds the number of its copy.
struct TemplateCopy {
    std::vector<Object*> sources;
    std::vector<Ref<Sys::Object>> copies;

    // Makes the copies, which are still asleep. That of the source comes first.
    explicit TemplateCopy(Object& source) {
        if (auto* object = Cast<SceneObject>(&source))
            Add(*object);
        else
            Add(source, source.GetType().Create());
        for (Object* one : sources)
            if (const Type& type = one->GetType(); type.beforeStore) type.beforeStore(*one);
        CopyFields();
        // Backwards, as an object is listed before its components and children: what is below is
        // restored first, the root last.
        for (size_t i = copies.size(); i-- > 0;)
            if (const Type& type = copies[i]->GetType(); type.afterRestore) type.afterRestore(*copies[i]);
        CopyState();
        static_cast<Object&>(*copies[0]).name += "(Clone)";
    }

    Ref<Object> CopyOf(const Object& source) const {
        // The source must be in the list, as a miss is not checked. The third component of the
        // copied object, for example, has index 3, after the object itself and two others.
        const auto index = std::ranges::find(sources, &source) - sources.begin();
        return static_cast<Object*>(copies[static_cast<size_t>(index)].Get());
    }

    // Gives the copy its place and wakes it.
    template <class F> static Ref<Object> Place(Object* source, Transform* parent, F setPose) {
        if (!ObjectHeader::IsAlive(source)) throw MissingObject("the object to copy is missing");
        const auto* component = Cast<Component>(source);
        SceneObject* original = component ? component->sceneObject : Cast<SceneObject>(source);
        // Asked before anything is created, so a refusal leaves no half-made copy behind.
        if (original) RefuseEndless(*original, parent);
        const TemplateCopy made(original ? *original : *source);
        const Ref<Object> copy = made.CopyOf(*source);
        if (original) {
            auto& object = static_cast<SceneObject&>(*made.copies[0]);
            object.Join(parent ? parent->sceneObject : nullptr, parent ? Scene() : SceneManager::GetActiveScene());
            // After joining, as keeping a world pose depends on the new parent, and before waking,
            // so that callbacks find the copy in its place.
            setPose(*original->transform, *object.transform);
            // Stays on the stack just while the callbacks run, so a copy made by one of them finds
            // this pair in `RefuseEndless`.
            waking.push_back({original, &object});
            object.ApplyActivity();
            waking.pop_back();
            if (parent) parent->sceneObject->TellChildrenChanged();
        } else if (auto* asset = Cast<ScriptableObject>(copy)) {
            asset->Enable();
        }
        return copy;
    }

    static void KeepWorldPose(const Transform& original, Transform& copy) {
        copy.KeepWorldPose(original.LocalToWorld(), original.GetRotation());
    }

private:
    // Copies whose callbacks are running, each made by a callback of the one before.
    struct Waking {
        const SceneObject *source, *copy;
    };
    static inline std::vector<Waking> waking;
    static inline bool isEndless = false; // until all of them are awake

    // Raises if an object would copy itself without end as it wakes: below itself, or through other objects.
    static void RefuseEndless(const SceneObject& source, const Transform* parent) {
        constexpr size_t deepest = 20;
        // With 20 copies waking inside each other, the next one is refused. The flag then holds
        // until the stack is empty: otherwise each outer level could go on and start new chains of
        // its own as the inner ones fail.
        isEndless = !waking.empty() && (isEndless || waking.size() >= deepest);
        if (isEndless) throw std::runtime_error(source.name + " is made by what makes it, without end");
        // Catches the plain case in the first round: a waking copy of A that puts another A, or a
        // copy of itself, within itself. The same copy placed elsewhere passes here and is subject
        // to the depth limit alone.
        for (const Waking& one : waking)
            if (parent && (&source == one.source || &source == one.copy) && parent->IsChildOf(*one.copy->transform))
                throw std::runtime_error(source.name + " has itself as a part");
    }

    void Add(Object& source, Ref<Sys::Object> copy) {
        if (!copy) throw std::runtime_error(source.ToString() + " cannot be copied");
        sources.push_back(&source);
        copies.push_back(std::move(copy));
    }
    // Depth first: an object with two components and one child gives 0 for itself, 1 and 2 for the
    // components, 3 for the child. The root must stay at 0, where the constructor and `Place` look
    // for it.
    void Add(const SceneObject& source) {
        Add(const_cast<SceneObject&>(source), New<SceneObject>(SceneObject::Bare()));
        for (const Ref<Component>& component : source.components) Add(*component, component->GetType().Create());
        for (const Ref<SceneObject>& child : source.Children()) Add(*child);
    }

    // Numbers the sources from 1, so `sources[0]` has 1 and 0 is left for objects outside the
    // copy. The destructor sets them back to 0 even if copying throws; otherwise a later copy
    // could take an outside object for one of its own.
    struct Numbers {
        const std::vector<Object*>& sources;

        explicit Numbers(const std::vector<Object*>& sources) : sources(sources) {
            for (size_t i = 0; i < sources.size(); ++i) ObjectHeader::Of(sources[i]).SetNumber(static_cast<uint32_t>(i + 1));
        }
        ~Numbers() {
            for (Object* source : sources) ObjectHeader::Of(source).SetNumber(0);
        }
        Numbers(const Numbers&) = delete;
    };
    void CopyFields() {
        // All numbers are set before the first field is copied, as a reference may lead to a
        // source further down the list.
        const Numbers numbers(sources);
        for (size_t i = 0; i < sources.size(); ++i) CopyPlan::Of(sources[i]->GetType()).Run(sources[i], copies[i].Get(), Copies(copies));
    }
    void CopyState() {
        // Numbered again, as `CopyFields` has taken its numbers back and the restoring hooks ran
        // without any.
        const Numbers numbers(sources);
        for (size_t i = 0; i < sources.size(); ++i)
            for (const auto& takeOver : CopyPlan::Of(sources[i]->GetType()).afterCopy)
                if (copies[i]) takeOver(*copies[i], *sources[i], Copies(copies)); // unless one before has left it out
    }
};

Ref<Object> Instantiate(Object* source, Transform* parent, bool keepWorldPose) {
    return TemplateCopy::Place(source, parent, [&](const Transform& original, Transform& copy) {
        // Otherwise the pose stays as the copying left it.
        if (keepWorldPose) TemplateCopy::KeepWorldPose(original, copy);
    });
}

Ref<Object> Instantiate(Object* source, const Vector3& position, const Quaternion& rotation, Transform* parent) {
    return TemplateCopy::Place(source, parent, [&](const Transform&, Transform& copy) { copy.SetPositionAndRotation(position, rotation); });
}

} // namespace Engine
