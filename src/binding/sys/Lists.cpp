/*
 * Exposes the engine's lists to scripts, along with a call that collects garbage. Lists of strings
 * and sprites get the full set of functions from BindList. Lists of ints and components get only
 * an index getter and Count, so scripts can't change them.
 */
#include "binding/Table.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/object/List.h"
#include "engine/scene/Component.h"
#include "script/State.h"

ENGINE_LIST(std::string, "Sys::Collections::Generic::List<string>")
ENGINE_LIST(Engine::Ref<Engine::Sprite>, "Sys::Collections::Generic::List<Sprite>")

namespace Client {

// Binds all operations for one list type. L supplies the element type through its items, and the
// argument type for comparisons through Argument.
template <class L> static ClassTable<L>& BindList(ClassTable<L>& type) {
    using Compare = Sys::Comparison<typename L::Argument>;
    using T = typename decltype(L::items)::value_type;
    // LastIndexOf and Sort are overloaded, so their signatures are spelled out to pick one version
    // each. Sort without arguments passes an empty comparison. GetEnumerator walks over the list's
    // own items, not over a copy.
    return type.Index(&L::Get, &L::Set)
        .Function("Add", &L::Add)
        .Function("Clear", &L::Clear)
        .Function("Contains", &L::Contains)
        .Function("Exists", &L::Exists)
        .Function("Find", &L::Find)
        .Function("GetEnumerator", [](L& list) { return Script::Enumerate(list.items); })
        .Function("Insert", &L::Insert)
        .template Function<int(const T&)>("LastIndexOf", &L::LastIndexOf)
        .template Function<int(const T&, int)>("LastIndexOf", &L::LastIndexOf)
        .template Function<int(const T&, int, int)>("LastIndexOf", &L::LastIndexOf)
        .Function("Remove", &L::Remove)
        .Function("RemoveAll", &L::RemoveAll)
        .Function("RemoveAt", &L::RemoveAt)
        .Function("Sort", [](L& list) { list.Sort({}); })
        .template Function<void(const Compare&)>("Sort", &L::Sort)
        .template Function<void(int, int, const Compare&)>("Sort", &L::Sort)
        .template Constructor<>()
        .ReadOnly("Count", &L::GetCount);
}

static void Bind(ClassTable<Sys::List<std::string>>& type) { BindList(type); }
EXPOSE(ClassTable, Sys::List<std::string>)

static void Bind(ClassTable<Sys::List<Ref<Sprite>>>& type) { BindList(type); }
EXPOSE(ClassTable, Sys::List<Ref<Sprite>>)

// Lists from the event dispatcher. Scripts can only read them.
static void Bind(ClassTable<Sys::List<int>>& type) { type.Index(&Sys::List<int>::Get).ReadOnly("Count", &Sys::List<int>::GetCount); }
EXPOSE(ClassTable, Sys::List<int>)

using Components = Sys::List<Ref<Component>>;
// Without a setter for the index, scripts can't assign elements.
static void Bind(ClassTable<Components>& type) { type.Index(&Components::Get).ReadOnly("Count", &Components::GetCount); }
EXPOSE(ClassTable, Components)

struct GC;
static void Bind(LibraryTable<GC>& type) {
    // Collects in the main script state, whichever script makes the call.
    type.Function("Collect", [] { Script::State::Main()->CollectGarbage(); });
}
EXPOSE(LibraryTable, GC, "Sys.GC")

} // namespace Client
