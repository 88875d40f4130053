/*
 * Holds the tree of scene objects together: its parents and children, what is active, the
 * components, and how a tree ends. An object gets its place through `Join` and gives it up through
 * `Leave`; `ApplyActivity` then works out the new states below it and only afterwards calls
 * components. `OnEnding` runs the last callbacks of a tree, takes it out of its place and has
 * `EndBelow` mark it as gone. Callbacks may change the tree, so components are gathered in a
 * `ComponentList` before the first call.
 */
#include "engine/scene/SceneObject.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/LoadedScene.h"
#include "engine/scene/NeedComponent.h"
#include "engine/scene/Poses.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(SceneObject) {
    // Parent, transform and the links from components back to their object are not stored;
    // `LinkParts` derives them from the two lists.
    type.Field("active", &SceneObject::activeSelf)
        .Field("layer", &SceneObject::layer)
        .Field("tag", &SceneObject::tag)
        .Field("components", &SceneObject::components)
        .Field("children", &SceneObject::children)
        .Method("SetActive", &SceneObject::SetActive)
        .AfterRestore<&SceneObject::LinkParts>();
}

// Components to call, gathered before the first call changes anything. All lists share one stack, so that walking a tree allocates nothing:
// a list is complete before the next one begins.
class ComponentList {
public:
    ComponentList() = default;
    // A copy would cut the shared stack back a second time.
    ComponentList(const ComponentList&) = delete;
    ComponentList& operator=(const ComponentList&) = delete;
    // Cuts the stack back to where this list began. That works for nested lists because the inner
    // one goes first.
    ~ComponentList() { stack.resize(first); }

    void Add(const std::vector<Ref<Component>>& components) {
        for (const Ref<Component>& component : components)
            if (component) stack.push_back(component.Get());
        end = stack.size();
    }
    // Goes by index, as a callback may gather a list of its own and make the stack move. That list
    // starts behind `end`, so the entries here stay untouched.
    void ForEach(auto function) const {
        for (size_t i = first; i < end; ++i) function(*stack[i]);
    }

private:
    static inline std::vector<Component*> stack;
    size_t first = stack.size(), end = first;
};

// Such a component stays in `components` until it ends, but look-ups already pass it over.
static bool IsMarked(const Component& component) { return ObjectHeader::Of(&component).state & ObjectHeader::MarkedToDestroy; }

SceneObject::SceneObject(std::string name) {
    this->name = std::move(name);
    const Ref<Transform> own = New<Transform>();
    // Set before `Add`, which copies it into the component. Being added first puts the transform
    // at index 0, where `ReplaceTransform` and `LinkParts` expect it.
    transform = own.Get();
    Add(own);
}

Ref<SceneObject> SceneObject::Make(std::string name, Transform* parent) {
    const Ref<SceneObject> object = New<SceneObject>(std::move(name));
    // The active scene counts only if there is no parent.
    object->Join(parent ? parent->sceneObject : nullptr, LoadedScene::Active().handle);
    object->ApplyActivity();
    if (parent) parent->sceneObject->TellChildrenChanged();
    return object;
}

Scene SceneObject::GetScene() const {
    // Only roots carry a scene; `Join` leaves it empty in children. So a tree changes scenes by
    // its root alone.
    const SceneObject* root = this;
    while (root->parent) root = root->parent;
    return root->scene;
}

// Parent and children.

SiblingList* SceneObject::Siblings() const {
    if (parent) return &parent->children;
    // Null for a root that is in no loaded scene, such as content that is still asleep; `Join` and
    // `Leave` then skip the list.
    LoadedScene* loaded = LoadedScene::Find(scene);
    return loaded ? &loaded->roots : nullptr;
}

void SceneObject::Join(SceneObject* newParent, Scene newScene) {
    // Checked before anything changes. The object must not be in a list of siblings at this point,
    // as `Join` does not take it out of one.
    if (newParent && (newParent->isGone || !ObjectHeader::IsAlive(newParent))) throw MissingObject("the parent is missing");
    parent = newParent;
    scene = newParent ? Scene() : newScene;
    if (SiblingList* siblings = Siblings()) siblings->Add(*this);
    Poses::Link(transform->Slot(), newParent ? newParent->transform->Slot() : Poses::None);
}

void SceneObject::Leave() {
    // Has to come first, since `Siblings` goes by the parent and scene that are cleared below.
    if (SiblingList* siblings = Siblings()) siblings->Remove(*this);
    parent = nullptr;
    scene = {};
    Poses::Link(transform->Slot(), Poses::None);
}

// Tells which comes first in a depth-first walk over the scenes, parents before their children.
// Both sides climb to the same depth and then together until they are siblings. For A/B/C against
// A/D the depths are 2 and 1, so C climbs to B, and the slots of B and D decide.
bool SceneObject::IsBefore(const SceneObject& other) const {
    const auto depthOf = [](const SceneObject* object) {
        int depth = 0;
        while ((object = object->parent)) ++depth;
        return depth;
    };
    const SceneObject *own = this, *others = &other;
    const int deeper = depthOf(own) - depthOf(others);
    for (int i = 0; i < deeper; ++i) own = own->parent;
    for (int i = 0; i < -deeper; ++i) others = others->parent;
    // One is above the other, or they are the same. The upper one comes first: depths 0 and 2 give
    // -2 and so true, while an object compared with itself gives 0 and so false.
    if (own == others) return deeper < 0;
    while (own->parent != others->parent) own = own->parent, others = others->parent;
    // Children of one parent pass this test too, as their scenes are both empty.
    if (own->scene == others->scene) return own->siblingSlot < others->siblingSlot;
    const auto isOneOfThem = [&](const auto& loaded) { return loaded->handle == own->scene || loaded->handle == others->scene; };
    // Roots of different scenes go by load order. A root in no scene comes after one in a loaded
    // scene.
    return (*std::ranges::find_if(LoadedScene::All(), isOneOfThem))->handle == own->scene;
}

void SceneObject::ParentChanged(SceneObject* from) {
    ComponentList below;
    Gather(below);
    below.ForEach([](Component& component) { Callbacks::ParentChanged(component); });
    // After the callbacks, so that components which the new parent switches on or off have already
    // heard of the move.
    ApplyActivity();
    if (from) Callbacks::ChildMoved(*from);
    if (parent) Callbacks::ChildMoved(*parent);
}

void SceneObject::TellChildrenChanged() { Callbacks::ChildrenChanged(*transform); }

bool SceneObject::IsEnding() const {
    return isGone || ObjectHeader::Of(this).state & ObjectHeader::Ending || transform->stage == Component::Gone;
}

void SceneObject::Gather(ComponentList& found) const {
    found.Add(components);
    for (const Ref<SceneObject>& child : Children()) child->Gather(found);
}

// Activity.

void SceneObject::SetActive(bool on) {
    if (activeSelf == on) return;
    activeSelf = on;
    ApplyActivity();
    if (parent) parent->TellChildrenChanged();
}

void SceneObject::ApplyActivity() {
    // `Switch` settles the states of the whole subtree without calling anything. Then `GetReady`
    // goes through the gathered components before the first `Refresh`, so that a component can
    // count on the others being ready when it is refreshed.
    ComponentList concerned;
    Switch(concerned);
    concerned.ForEach(&Callbacks::GetReady);
    concerned.ForEach(&Callbacks::Refresh);
}

void SceneObject::Wake(std::span<const Ref<SceneObject>> objects) {
    // One list for all objects, unlike a call of `ApplyActivity` for each: the last object gets
    // ready before the first is refreshed.
    ComponentList concerned;
    for (const Ref<SceneObject>& object : objects) object->Switch(concerned);
    concerned.ForEach(&Callbacks::GetReady);
    concerned.ForEach(&Callbacks::Refresh);
}

// What is about to end stays off, even if its callbacks switch on what is above it.
static bool IsOn(const SceneObject& object) {
    return object.IsActiveSelf() && !(ObjectHeader::Of(&object).state & ObjectHeader::Ending);
}

void SceneObject::Switch(ComponentList& concerned) {
    const LoadedScene* loaded = LoadedScene::Find(scene);
    // A child follows its parent. A root follows its scene, and is off if it is in none or in one
    // that is closing.
    const bool isPlaceActive = parent ? parent->activeInHierarchy : loaded && !loaded->isClosing;
    const bool active = IsOn(*this) && isPlaceActive;
    // If the state stays, nothing is gathered, so a repeated call reaches no component.
    if (active != activeInHierarchy) SwitchBelow(active, concerned);
}

void SceneObject::SwitchBelow(bool active, ComponentList& concerned) {
    activeInHierarchy = active;
    activations += active;
    // Adds the components before going down, so those of a parent are called before those of its
    // children. The walk stops at a child whose state stays: if A is on, B below it off and C
    // below B, switching A off concerns A alone.
    concerned.Add(components);
    for (const Ref<SceneObject>& child : Children())
        if (const bool isOn = active && IsOn(*child); child->activeInHierarchy != isOn) child->SwitchBelow(isOn, concerned);
}

// Components.

void SceneObject::Add(Ref<Component> component) {
    component->sceneObject = this;
    component->transform = transform;
    components.push_back(std::move(component));
}

// The topmost base of which an object can have only one; null for other types.
static const Type* OnlyOneOf(const Type& type) {
    // Climbs as long as the base has the flag too. If both a base and a type derived from it have
    // it, either one gives the base, so the two cannot stand side by side. A type with the flag
    // needs a base, which is read without a test.
    const Type* kind = type.onePerObject ? &type : nullptr;
    while (kind && kind->base->onePerObject) kind = kind->base;
    return kind;
}

Component* SceneObject::AddComponent(const Type& type) {
    const auto fail = [&](const std::string& why) {
        Debug::LogError("[SceneObject]AddComponent, " + std::string(type.fullName) + why + ", on " + name, this);
    };
    if (!ObjectHeader::IsAlive(this)) throw MissingObject();
    // Added before the component itself, so that it finds them when its callbacks run; each brings
    // along what it requires in turn.
    for (const Type* required : type.required)
        if (!GetComponent(*required)) AddComponent(*required);

    const bool isTransform = type.Is(Transform::StaticType());
    if (const Type* kind = OnlyOneOf(type)) {
        // What `Destroy` has left until the end of the frame ends now: an object never has two of these, not even for a moment.
        const auto isLeaving = [&](const Ref<Component>& one) { return IsMarked(*one) && one->GetType().Is(*kind); };
        if (const auto former = std::ranges::find_if(components, isLeaving); former != components.end()) DestroyNow(former->Get());
        Component* present = GetComponent(*kind);
        // A transform may replace one that is not yet of the wanted type. If a plain `Transform`
        // is there and a derived type is asked for, this lets it pass to `ReplaceTransform`; if
        // the derived one is there already, it is returned with an error.
        if (present && !(isTransform && !present->GetType().Is(type))) {
            if (present->GetType().Is(type)) {
                fail(" is there already");
                return present;
            }
            fail(" cannot stand beside " + std::string(present->GetType().name));
            return nullptr;
        }
    }
    // Null for a type that is no component, and if nothing could be created.
    const Ref<Component> made = type.Is(Component::StaticType()) ? Cast<Component>(type.Create()) : nullptr;
    if (!made) {
        fail(" cannot be made");
        return nullptr;
    }
    if (!ObjectHeader::IsAlive(this)) throw MissingObject(); // a callback of those above has ended it
    Component* component = made.Get();
    if (isTransform)
        ReplaceTransform(made);
    else
        Add(made);
    Callbacks::Refresh(*component);
    return component;
}

void SceneObject::ReplaceTransform(const Ref<Component>& component) {
    Transform& former = *transform;
    transform = static_cast<Transform*>(component.Get());
    // Copied while the former transform is still whole; it ends only in the last step.
    transform->TakePoseOf(former);
    transform->sceneObject = this;
    // Takes the same place at the front, where the transform has to be.
    components.front() = component;
    // Each component holds its own pointer to the transform, which would otherwise still lead to
    // the former one.
    for (const Ref<Component>& one : components) one->transform = transform;
    transform->OnPositionSet();
    Objects::End(former);
}

void SceneObject::LinkParts() {
    std::erase(components, nullptr); // of types that are unknown here
    children.CloseUp();
    // The lines below take the first component for the transform, so one is put there if it is
    // missing.
    if (components.empty() || !Cast<Transform>(components.front())) components.insert(components.begin(), New<Transform>());
    transform = static_cast<Transform*>(components.front().Get());
    for (const Ref<Component>& component : components) {
        component->sceneObject = this, component->transform = transform;
        for (const Type* required : component->GetType().required)
            if (required->Is(Transform::StaticType())) NeedComponent(*required, this); // of which all that is beside it is sure
    }
    // Restored lists have not gone through `AddComponent`, so its rule is checked here. Each
    // component is compared with those before it, down to index 0, so a clash with the transform
    // is found as well.
    for (size_t i = 1; i < components.size(); ++i)
        if (const Type* kind = OnlyOneOf(components[i]->GetType()))
            if (std::any_of(components.begin(), components.begin() + static_cast<ptrdiff_t>(i),
                            [&](const Ref<Component>& one) { return one->GetType().Is(*kind); }))
                throw std::runtime_error(name + " has more than one " + std::string(kind->fullName));

    // Whichever of parent and child is restored last links them rightly.
    if (parent) Poses::Link(transform->Slot(), parent->transform->Slot());
    for (const Ref<SceneObject>& child : Children()) {
        child->parent = this;
        // A child that is not restored yet has no transform. Its own `LinkParts` makes the link
        // later, through the `parent` set here.
        if (child->transform) Poses::Link(child->transform->Slot(), transform->Slot());
    }
}

// The end.

void SceneObject::Remove(Component& component) {
    // `EndBelow` goes through `components` after setting this, so the list must not change any
    // more.
    if (isGone) return;
    // First, as its last callbacks may put another one in its place.
    std::erase_if(components, [&](const Ref<Component>& one) { return one.Address() == &component; });
    Callbacks::End(component);
}

void SceneObject::OnEnding() {
    if (isGone || !transform) return; // without one it was never filled
    // An ending object does not count as on, so this switches off the whole tree before its
    // components end.
    ApplyActivity();
    for (bool areAllEnded = false; !areAllEnded;) { // again, if callbacks have moved others in here
        if (isGone) return; // a callback has destroyed what is above, and this with it
        areAllEnded = true;
        ComponentList below;
        Gather(below);
        below.ForEach([&](Component& component) {
            // Skipped components leave `areAllEnded` alone, so the loop stops after a pass that
            // finds nothing else.
            if (component.stage == Component::Asleep || component.stage == Component::Gone) return;
            if (!component.transform->IsChildOf(*transform)) return; // a callback has moved it out of here
            Callbacks::End(component);
            areAllEnded = false;
        });
    }
    // Noted here because `Leave` clears `parent`. It is told last, when this object is no longer
    // among its children.
    SceneObject* from = parent;
    Leave();
    EndBelow();
    if (from) from->TellChildrenChanged();
}

void SceneObject::EndBelow() {
    // Set before the loops, as `Remove` and `OnEnding` return at once for what is gone. So ending
    // the parts neither changes the lists walked here nor runs the last callbacks again; for the
    // same reason a child goes through `EndBelow` before it is ended itself.
    isGone = true;
    for (const Ref<Component>& component : components) Objects::End(*component);
    for (const Ref<SceneObject>& child : Children()) {
        child->EndBelow();
        Objects::End(*child);
    }
}

// Look-ups.

void SceneObject::Here(const Wanted& wanted, bool, std::vector<void*>& found) const {
    for (const Ref<Component>& component : components)
        if (void* match = wanted.Match(*component); match && !IsMarked(*component)) found.push_back(match);
}

void SceneObject::Below(const Wanted& wanted, bool inactive, std::vector<void*>& found) const {
    // Nothing below an inactive object is active, so the whole branch can be left out.
    if (!inactive && !activeInHierarchy) return;
    Here(wanted, inactive, found);
    for (const Ref<SceneObject>& child : Children()) child->Below(wanted, inactive, found);
}

void SceneObject::Above(const Wanted& wanted, bool inactive, std::vector<void*>& found) const {
    // Does not stop at an inactive object, unlike `Below`, since its parents may still be active.
    for (const SceneObject* object = this; object; object = object->parent)
        if (inactive || object->activeInHierarchy) object->Here(wanted, inactive, found);
}

Component& NeedComponent(const Type& type, const SceneObject* object, const char* field) {
    if (!object) throw MissingObject(std::string(field ? field : "the object") + " is missing");
    if (Component* found = object->GetComponent(type)) return *found;
    throw MissingObject((field ? field : object->name) + " has no " + std::string(type.name));
}

void* SceneObject::First(const Wanted& wanted) const {
    for (const Ref<Component>& component : components)
        if (void* match = wanted.Match(*component); match && !IsMarked(*component)) return match;
    return nullptr;
}

void* SceneObject::FirstBelow(const Wanted& wanted, bool inactive) const {
    if (!inactive && !activeInHierarchy) return nullptr;
    if (void* found = First(wanted)) return found;
    for (const Ref<SceneObject>& child : Children())
        if (void* found = child->FirstBelow(wanted, inactive)) return found;
    return nullptr;
}

void* SceneObject::FirstAbove(const Wanted& wanted, bool inactive) const {
    void* found = nullptr;
    // The nearest match wins, beginning with this object itself.
    for (const SceneObject* object = this; object && !found; object = object->parent)
        if (inactive || object->activeInHierarchy) found = object->First(wanted);
    return found;
}

// The first active object, depth first, that the function accepts.
static SceneObject* FirstActive(std::span<const Ref<SceneObject>> objects, auto accepts) {
    for (const Ref<SceneObject>& object : objects) {
        // Leaves out the branch below as well, where nothing can be active.
        if (!object->IsActiveInHierarchy()) continue;
        if (accepts(*object)) return object.Get();
        if (SceneObject* found = FirstActive(object->Children(), accepts)) return found;
    }
    return nullptr;
}
static SceneObject* FirstActive(auto accepts) {
    // Goes by load order, so objects in "Kept" are found last.
    for (const auto& scene : LoadedScene::All())
        if (SceneObject* found = FirstActive(scene->roots.All(), accepts)) return found;
    return nullptr;
}

// Follows a path that begins with the name of this object.
static SceneObject* Follow(SceneObject& object, std::string_view path) {
    // For "House/Door" this is "House", and the children are asked for "Door". There no slash is
    // left, so the name is the whole path and the search ends.
    const std::string_view first = path.substr(0, path.find('/'));
    if (object.name != first || !object.IsActiveInHierarchy()) return nullptr;
    if (first.size() == path.size()) return &object;
    // Children may share a name: if the path breaks off below the first, the next one is tried.
    for (const Ref<SceneObject>& child : object.Children())
        if (SceneObject* found = Follow(*child, path.substr(first.size() + 1))) return found;
    return nullptr;
}

SceneObject* Scene::Find(std::string_view path) const {
    const LoadedScene* loaded = LoadedScene::Find(*this);
    const bool isWhole = path.starts_with('/');
    if (isWhole) path.remove_prefix(1);
    SceneObject* found = nullptr;
    // With a leading slash the path has to begin at a root, otherwise at any active object. The
    // result goes into `found` because `FirstActive` returns the object where the path begins, not
    // the one where it ends.
    const auto leadsFrom = [&](SceneObject& object) {
        return (!isWhole || !object.transform->GetParent()) && (found = Follow(object, path));
    };
    if (loaded) FirstActive(loaded->roots.All(), leadsFrom);
    return found;
}

SceneObject* SceneObject::Find(std::string_view path) {
    SceneObject* found = nullptr;
    for (const auto& scene : LoadedScene::All())
        if ((found = scene->handle.Find(path))) break;
    return found;
}

SceneObject* SceneObject::FindWithTag(std::string_view tag) {
    return FirstActive([&](SceneObject& object) { return object.tag == tag; });
}

std::vector<Object*> FindObjectsOfType(const Type& type, bool inactive) {
    std::vector<Object*> found = type.AllObjects();
    std::erase_if(found, [&](Object* object) {
        const auto* component = Cast<Component>(object);
        const auto* sceneObject = component ? component->sceneObject : Cast<SceneObject>(object);
        if (!sceneObject || (component && IsMarked(*component))) return true;
        // Active objects are in a loaded scene anyway. Inactive ones need the test, or content
        // that is still asleep in no scene would be found too.
        return !(sceneObject->IsActiveInHierarchy() || (inactive && sceneObject->GetScene().IsValid()));
    });
    return found;
}

Object* FindObjectOfType(const Type& type, bool inactive) {
    const auto found = FindObjectsOfType(type, inactive);
    return found.empty() ? nullptr : found.front();
}

} // namespace Engine
