/*
 * Opens a bundle, proves that it is whole and then answers lookups from its index in memory, while
 * the records of objects are read from the file when asked for. The constructor checks the header
 * and checksum first, then unpacks the index, cuts it into arrays and checks every number that
 * leads from one to another. The lookups and `Read` use these numbers without further checks, so
 * nothing may skip this order. All lookups by name go through `FirstNamed`, and its callers decide
 * which asset fits.
 */
#include "engine/content/BundleFile.h"

#include "engine/data/PackagedFiles.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>
#define LZ4_STATIC_LINKING_ONLY // for unpacking in place
#include <lz4.h>
#include <zlib.h>

namespace Engine {

using namespace BundleFormat;

namespace {

void Expect(bool isSound, const char* otherwise) {
    if (!isSound) throw std::runtime_error(otherwise);
}

bool EqualIgnoringCase(std::string_view lower, std::string_view other) {
    // Only `other` is converted, so the first text must be in lower case already: "icon" fits
    // "ICON", but "Icon" as the first fits nothing.
    return std::equal(lower.begin(), lower.end(), other.begin(), other.end(), [](char a, char b) { return a == ToLower(b); });
}

// For these kinds `number` is the number of a struct's shape.
bool HoldsFields(const ValueForm& form) {
    const auto kind = static_cast<Kind>(form.kind);
    return kind == Kind::Record || kind == Kind::AnimationCurve || kind == Kind::Gradient;
}

// Hands out the arrays of the index, one behind the other.
struct Cursor {
    const std::byte* at;
    const std::byte* end;

    template <class T> std::span<const T> Take(uint32_t count) {
        // Divides the rest instead of multiplying the count, so that a huge count can't overflow.
        // With 100 bytes left, items of 16 bytes allow a count of 6 at most.
        Expect(count <= static_cast<size_t>(end - at) / sizeof(T), "damaged index");
        const std::span<const T> items(reinterpret_cast<const T*>(at), count);
        at += items.size_bytes();
        return items;
    }
};

} // namespace

BundleFile::BundleFile(const std::string& path) : path(path) {
    const PackagedFiles::OpenFile file = PackagedFiles::Open(path);
    handle = file.handle;
    // The bundle may lie inside a larger file, so `ReadAt` adds this to each offset.
    start = file.offset;
    try {
        Header header;
        CheckFile(file.length, header);
        ReadIndex(header);
    } catch (...) {
        // The destructor does not run for an object whose constructor raises, so the handle is
        // closed here.
        close(handle);
        throw;
    }
}

BundleFile::~BundleFile() { close(handle); }

void BundleFile::ReadAt(uint64_t offset, std::byte* to, size_t size) const {
    while (size > 0) {
        // pread takes its own offset and leaves the position of the handle alone, so several
        // threads can read at once. It may return less than asked: after 60 of 100 bytes, the next
        // turn asks for 40 at an offset 60 higher.
        const ssize_t count = pread(handle, to, size, static_cast<off_t>(start + offset));
        if (count < 0 && errno == EINTR) continue;
        Expect(count >= 0, std::strerror(errno));
        Expect(count > 0, "the file was cut short");
        to += count, offset += static_cast<uint64_t>(count), size -= static_cast<size_t>(count);
    }
}

void BundleFile::CheckFile(uint64_t length, Header& header) const {
    Expect(length >= sizeof(Header), "no bundle");
    ReadAt(0, reinterpret_cast<std::byte*>(&header), sizeof(Header));
    Expect(std::memcmp(header.magic, Header().magic, sizeof(header.magic)) == 0 && header.format == Header().format, "no bundle");
    // The subtraction can't go below zero, as the length was compared with the header's size
    // above.
    Expect(header.fileSize == length && header.indexStoredSize <= length - sizeof(Header), "incomplete");

    constexpr size_t step = 256 * 1024;
    const auto piece = std::make_unique_for_overwrite<std::byte[]>(std::min<uint64_t>(step, length));
    uLong checksum = 0;
    // The sum begins at this field of the header and runs to the end of the file. It is built up
    // piece by piece, so that memory use stays small: 600 KiB are read as 256, 256 and 88.
    for (uint64_t offset = offsetof(Header, indexStoredSize); offset < length; offset += step) {
        const size_t size = std::min<uint64_t>(step, length - offset);
        ReadAt(offset, piece.get(), size);
        checksum = crc32(checksum, reinterpret_cast<const Bytef*>(piece.get()), static_cast<uInt>(size));
    }
    Expect(checksum == header.checksum, "damaged");
}

BundleFile::Record BundleFile::Unpack(uint64_t offset, uint32_t storedSize, uint32_t size) const {
    constexpr uint64_t mostGrowth = 255; // of an LZ4 block
    // Checked before any memory is taken, so 10 stored bytes can't ask for more than 2550.
    Expect(size <= mostGrowth * storedSize, "damaged record");
    // Equal sizes mean that the bytes are stored unpacked.
    if (storedSize == size) {
        Record record{std::make_shared_for_overwrite<std::byte[]>(size), size};
        ReadAt(offset, record.memory.get(), size);
        return record;
    }
    // The packed bytes go to the end of the memory into which they are unpacked.
    const size_t space = LZ4_DECOMPRESS_INPLACE_BUFFER_SIZE(size_t{size});
    // Also keeps `packed` inside the memory. For 1000 bytes stored as 400, LZ4 wants a space of
    // 1035, so the packed bytes start at 635, and the margin keeps the output from overtaking
    // input not yet read.
    Expect(storedSize < size, "damaged record");
    Record record{std::make_shared_for_overwrite<std::byte[]>(space), size};
    std::byte* packed = record.memory.get() + space - storedSize;
    ReadAt(offset, packed, storedSize);
    const int unpacked = LZ4_decompress_safe(reinterpret_cast<const char*>(packed), reinterpret_cast<char*>(record.memory.get()),
                                             static_cast<int>(storedSize), static_cast<int>(size));
    // A block that ends early is refused too, since the rest of the memory would be uninitialized.
    Expect(unpacked >= 0 && static_cast<uint32_t>(unpacked) == size, "damaged record");
    return record;
}

// `object` must be a valid number. Nothing is kept here: each call reads the file again, and the
// record owns its memory.
BundleFile::Record BundleFile::Read(uint32_t object) const {
    const ObjectEntry& entry = objects[object];
    return Unpack(entry.offset, entry.storedSize, entry.size);
}

void BundleFile::ReadIndex(const Header& header) {
    // Usually it unpacks to some 2 times its stored size, and it is read whenever the bundle opens: a small file must not take all memory.
    constexpr uint64_t mostGrowth = 16, harmless = 4 << 20;
    // An index stored in 100 KiB may unpack to 4 MiB, one stored in 1 MiB to 16 MiB.
    Expect(header.indexSize <= std::max(mostGrowth * header.indexStoredSize, harmless), "damaged index");
    // The index is the last thing in the file. The arrays below are views into this memory and
    // live only as long as it does.
    index = Unpack(header.fileSize - header.indexStoredSize, header.indexStoredSize, header.indexSize).memory;
    Cursor rest{index.get(), index.get() + header.indexSize};
    const IndexHeader& counts = rest.Take<IndexHeader>(1)[0];
    // The arrays have no offsets of their own, so the order of these calls is the file format.
    objects = rest.Take<ObjectEntry>(counts.objects);
    assets = rest.Take<AssetEntry>(counts.assets);
    names = rest.Take<NameEntry>(counts.names);
    links = rest.Take<Link>(counts.links);
    shapes = rest.Take<Shape>(counts.shapes);
    fields = rest.Take<FieldEntry>(counts.fields);
    forms = rest.Take<ValueForm>(counts.forms);
    const auto typeNames = rest.Take<TextOffset>(counts.types);
    const auto allTexts = rest.Take<char>(counts.textBytes);
    // With a zero at the very end, a text that starts anywhere inside also ends inside.
    Expect(!allTexts.empty() && allTexts.back() == 0, "damaged index");
    texts = allTexts.data();

    const auto isText = [&](TextOffset text) { return text < allTexts.size(); };
    // These offsets are used on the next line, before `CheckIndex` runs, and that in turn needs
    // `types` to be complete.
    Expect(std::all_of(typeNames.begin(), typeNames.end(), isText), "damaged index");
    for (TextOffset name : typeNames) types.push_back(Type::Find(Text(name)));
    CheckIndex(allTexts.size());
    const auto isInFile = [&](const ObjectEntry& object) {
        // The offset is compared first, so that the subtraction can't wrap. In a file of 1000
        // bytes, a record at 900 may have 100.
        return object.offset <= header.fileSize && object.storedSize <= header.fileSize - object.offset;
    };
    Expect(std::ranges::all_of(objects, isInFile), "damaged index");
}

// Raises if any number in the index leads nowhere, so that nobody has to check them later.
void BundleFile::CheckIndex(size_t textBytes) const {
    bool isSound = true;
    const auto check = [&](bool condition) { isSound &= condition; };
    // Adds in 64 bits: in 32 bits, 4294967295 + 2 would wrap to 1 and pass.
    const auto checkRange = [&](uint64_t first, uint64_t count, size_t size) { isSound &= first + count <= size; };
    for (const ObjectEntry& object : objects) {
        check(object.name < textBytes && object.type < types.size());
        checkRange(object.firstLink, object.linkCount, links.size());
    }
    for (const AssetEntry& asset : assets) {
        check(asset.path < textBytes);
        checkRange(asset.firstObject, asset.objectCount, objects.size());
        // The text is looked at only while all was sound so far, as its offset could lead outside.
        // A scene needs an object and a dot in its path.
        check(!asset.scene || (asset.objectCount > 0 && isSound && Text(asset.path).find('.') != std::string_view::npos));
    }
    for (const NameEntry& name : names) check(name.asset < assets.size());
    for (const Link& link : links)
        check(link.bundle < textBytes && link.asset < textBytes && link.name < textBytes && link.type < types.size());
    for (const Shape& shape : shapes) {
        check(shape.type == Shape::Struct || shape.type < types.size());
        checkRange(shape.firstField, shape.fieldCount, fields.size());
    }
    for (const FieldEntry& field : fields) check(field.name < textBytes && field.form < forms.size());
    for (size_t i = 0; i < forms.size(); ++i) {
        const auto kind = static_cast<Kind>(forms[i].kind);
        // The form of the elements follows that of their list or array, so neither can be the last
        // form.
        if (kind == Kind::List || kind == Kind::Array)
            check(i + 1 < forms.size() && (kind == Kind::List || forms[i].number > 0));
        else if (HoldsFields(forms[i]))
            check(forms[i].number < shapes.size() && shapes[forms[i].number].type == Shape::Struct);
        else
            check(kind < Kind::List);
    }
    Expect(isSound, "damaged index");

    // A struct holds only structs that were written before it, so none holds itself. Each value takes at least a byte, so a record can't
    // claim more values than it has bytes. Values are nested only so deep that recursion is safe.
    constexpr int deepest = 64;
    std::vector<int> depths(shapes.size());
    for (uint32_t shape = 0; shape < shapes.size(); ++shape) {
        // A struct without fields would take no bytes, and a short record could then claim any
        // number of them.
        Expect(shapes[shape].fieldCount > 0 || shapes[shape].type != Shape::Struct, "damaged index");
        for (const FieldEntry& field : fields.subspan(shapes[shape].firstField, shapes[shape].fieldCount)) {
            const ValueForm* form = &forms[field.form];
            int depth = 1;
            // Can't run past the end, because a list or array was found above to have a form
            // behind it. A list of lists of numbers gets depth 3.
            for (; static_cast<Kind>(form->kind) >= Kind::List && depth < deepest; ++depth) ++form; // to that of the elements
            if (HoldsFields(*form)) {
                Expect(form->number < shape, "damaged index");
                // The smaller number means that this depth is final already. If struct 0 has plain
                // fields only, its depth is 1, and a struct with a list of struct 0 gets 1 + 1 + 1
                // = 3.
                depth += depths[form->number];
            }
            Expect(depth < deepest, "damaged index");
            depths[shape] = std::max(depths[shape], depth);
        }
    }
}

template <class F> uint32_t BundleFile::FirstNamed(std::string_view name, F accept) const {
    // Needs `names` in the order of their hashes. Different names can share a hash, so each
    // candidate's spellings are compared as well.
    const auto [first, last] = std::equal_range(names.begin(), names.end(), NameEntry{HashOf(name), 0},
                                                [](const NameEntry& a, const NameEntry& b) { return a.hash < b.hash; });
    for (auto entry = first; entry != last; ++entry) {
        const auto spellings = NamesOf(Text(assets[entry->asset].path));
        const bool isNamed = std::any_of(spellings.begin(), spellings.end(), [&](auto one) { return EqualIgnoringCase(one, name); });
        // An asset that `accept` turns down does not end the search, so a texture "icon" does not
        // hide a material of that name.
        if (isNamed && accept(entry->asset)) return entry->asset;
    }
    return None;
}

bool BundleFile::HasObject(uint32_t asset, const Type& type) const {
    const AssetEntry& entry = assets[asset];
    // A scene never counts as having the object, even if one fits, which keeps scenes out of
    // searches for assets.
    for (uint32_t i = 0; i < entry.objectCount; ++i)
        if (IsOf(entry.firstObject + i, type)) return !entry.scene;
    return false;
}

uint32_t BundleFile::FindAsset(std::string_view name, const Type& type) const {
    return FirstNamed(name, [&](uint32_t asset) { return HasObject(asset, type); });
}

std::vector<uint32_t> BundleFile::FindAssets(std::string_view folder, std::string_view name, const Type& type) const {
    const std::string wanted = std::string(folder).append(name);
    std::vector<uint32_t> found;
    // Searches by the last part of the name, then compares the whole path without its extension.
    // "assets/" and "ui/icon" look up "icon" and accept "assets/ui/icon.png", but not
    // "assets/old/icon.png". Without a slash, rfind gives npos, and adding 1 makes it 0, so the
    // whole name is used.
    FirstNamed(wanted.substr(wanted.rfind('/') + 1), [&](uint32_t asset) {
        const std::string_view path = Text(assets[asset].path);
        if (EqualIgnoringCase(path.substr(0, path.rfind('.')), wanted) && HasObject(asset, type)) found.push_back(asset);
        return false; // go on
    });
    return found;
}

uint32_t BundleFile::FindScene(std::string_view name) const {
    return FirstNamed(name, [&](uint32_t asset) { return assets[asset].scene != 0; });
}

uint32_t BundleFile::FindObject(std::string_view assetPath, std::string_view name, const Type* type) const {
    // Stricter than the other lookups: the path must be the same in case too, and below the type
    // must be the very same, not a derived one. A null type finds nothing.
    const uint32_t asset = FirstNamed(assetPath, [&](uint32_t asset) { return Text(assets[asset].path) == assetPath; });
    if (asset == None) return None;
    const AssetEntry& entry = assets[asset];
    for (uint32_t object = entry.firstObject; object < entry.firstObject + entry.objectCount; ++object)
        if (type && TypeOf(object) == type && Text(objects[object].name) == name) return object;
    return None;
}

} // namespace Engine
