#pragma once

#include "engine/object/Ref.h"

#include <cstdint>
#include <vector>

namespace Engine {

class AssetBundle;
class Object;

// Loads objects of open bundles with all that they need, linked ones first. Loads may overlap: each object is made once.
class ContentLoad {
public:
    void Want(AssetBundle& bundle, uint32_t object);
    void StartReading(int priority); // on the content threads
    void SetPriority(int priority);

    // Makes objects from what has been read, until their records have used up `bytes`. True when all are there.
    bool Advance(int64_t& bytes) { return Advance(bytes, false); }
    void Finish();

    float Progress() const;                     // 0 to 1
    std::vector<Ref<Object>> GetWanted() const; // once finished; null for what failed or was unloaded meanwhile

private:
    using Index = uint32_t; // in `items`
    struct Item {
        Ref<AssetBundle> bundle;
        uint32_t number; // of the object in its bundle
        bool isBegun;
        Ref<Object> object;
        std::vector<Index> links;
    };

    std::vector<Item> items;
    std::vector<Index> wanted;
    std::vector<Index> order; // of those that were not there yet: links first
    size_t next = 0;          // in `order`
    uint64_t bytesWanted = 0, bytesDone = 0;
    uint32_t pass = 0; // marks what `Note` has seen
    int priority = 0;

    Index Add(AssetBundle& bundle, uint32_t object);
    // These add the objects to `open` that are not loaded yet, and whose own links are still to be followed.
    Index Note(AssetBundle& bundle, uint32_t object, std::vector<Index>& open);
    Index NoteLink(AssetBundle& from, uint32_t link, std::vector<Index>& open);
    Object* Begin(Item& item);
    void Make(Item& item);
    bool Advance(int64_t& bytes, bool mayWait);
    void Enable();
};

} // namespace Engine
