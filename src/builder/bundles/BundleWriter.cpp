/*
 * Writes assets into one file: a header, the blocks of the objects, each packed by itself, and a
 * packed index. Finish sorts the assets, has AddEntries fill the blocks and tables, packs the
 * blocks and only then knows the offsets that the index needs. Texts, forms, fields and shapes are
 * stored once and referred to by their position in shared arrays. Finish may run only once per
 * writer, because it appends to these tables and replaces the blocks by packed ones.
 */
#include "builder/bundles/BundleWriter.h"

#include "builder/bundles/Bytes.h"
#include "engine/jobs/Jobs.h"

#include <lz4hc.h>
#include <zlib.h>

#include <algorithm>

namespace Builder {

using namespace BundleFormat;

namespace {

// Packs the bytes as an LZ4 block, or leaves them unpacked if that saves less than 5 %.
std::string Pack(std::string bytes) {
    const int size = static_cast<int>(bytes.size());
    std::string packed(LZ4_compressBound(size), '\0');
    const int packedSize = LZ4_compress_HC(bytes.data(), packed.data(), size, static_cast<int>(packed.size()), 9);
    // Of 1000 bytes, a packed form of 940 is kept and one of 960 is not. What is kept is always
    // shorter than the input, so equal sizes in an object's entry mean unpacked bytes.
    if (packedSize <= 0 || packedSize > size * 0.95) return bytes;
    packed.resize(packedSize);
    return packed;
}

template <class T> void AppendAll(std::string& bytes, const std::vector<T>& entries) {
    bytes.append(reinterpret_cast<const char*>(entries.data()), entries.size() * sizeof(T));
}

} // namespace

// The parameter has been moved from, hence `this->name`. As the first text it gets offset 0.
BundleWriter::BundleWriter(std::string name) : name(std::move(name)) { TextOf(this->name); }

std::string BundleWriter::Finish(const BundleOf& bundleOf) {
    // Has to come before AddEntries: Index numbers the assets by their place in this list, and
    // `entries` must have the same order.
    std::sort(assets.begin(), assets.end(), [](const Asset& a, const Asset& b) { return a.path < b.path; });
    for (const Asset& asset : assets) AddEntries(asset, bundleOf);
    // The shared tables are filled one asset after another, but packing can run in parallel, as
    // each job touches only its own block.
    Jobs::ParallelFor(static_cast<int>(blocks.size()), 1, [this](int i) { blocks[i] = Pack(std::move(blocks[i])); }).Complete();

    // Behind a header of H bytes, blocks of 100 and 40 bytes start at H and H + 100, and the index
    // at H + 140.
    uint64_t size = sizeof(Header);
    for (size_t i = 0; i < objects.size(); ++i) {
        objects[i].offset = size;
        objects[i].storedSize = static_cast<uint32_t>(blocks[i].size());
        size += blocks[i].size();
    }
    const std::string index = Index(), packedIndex = Pack(index);
    Header header{.fileSize = size + packedIndex.size(),
                  .indexStoredSize = static_cast<uint32_t>(packedIndex.size()),
                  .indexSize = static_cast<uint32_t>(index.size())};
    std::string file;
    file.reserve(header.fileSize);
    AppendPlain(file, header);
    for (const std::string& block : blocks) file += block;
    file += packedIndex;

    // The checksum covers only what follows its own field, so storing it in the header afterwards
    // doesn't change the checked bytes.
    constexpr size_t checked = offsetof(Header, checksum) + sizeof(header.checksum);
    header.checksum = static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(file.data()) + checked, file.size() - checked));
    std::memcpy(file.data(), &header, sizeof(header));
    return file;
}

void BundleWriter::AddEntries(const Asset& asset, const BundleOf& bundleOf) {
    entries.push_back(
        {TextOf(asset.path), static_cast<uint32_t>(objects.size()), static_cast<uint32_t>(asset.objects.size()), asset.scene});
    for (const Record& record : asset.objects) {
        // A block holds the number of parts, a shape number for each part and then the values.
        // Each block gets one entry in `objects`, so both lists share their indices.
        std::string& block = blocks.emplace_back();
        AppendSize(block, record.parts.size());
        for (const Record::Part& part : record.parts) {
            std::vector<const Field*> written;
            for (uint32_t field : part.fields) written.push_back(&part.type->fields[field]);
            AppendSize(block, ShapeOf(NumberOf(*part.type), written, part.hasData));
        }
        block += record.values;
        objects.push_back({.size = static_cast<uint32_t>(block.size()),
                           .name = TextOf(record.name),
                           .type = NumberOf(*record.parts[0].type),
                           .firstLink = static_cast<uint32_t>(links.size()),
                           .linkCount = static_cast<uint32_t>(record.links.size())});
        for (const Link& link : record.links) {
            const std::string bundle = link.asset.starts_with("builtin/") ? "builtin" : bundleOf(link.asset);
            links.push_back({TextOf(bundle == name ? "" : bundle), TextOf(link.asset), TextOf(link.name), NumberOf(*link.type)});
        }
    }
}

std::string BundleWriter::Index() const {
    std::vector<NameEntry> names;
    for (uint32_t i = 0; i < assets.size(); ++i)
        for (std::string_view name : NamesOf(assets[i].path)) names.push_back({HashOf(name), i});
    // Equal hashes end up side by side, ordered by asset, so the order doesn't depend on the
    // sorting algorithm.
    std::sort(names.begin(), names.end(),
              [](const NameEntry& a, const NameEntry& b) { return std::tie(a.hash, a.asset) < std::tie(b.hash, b.asset); });

    const auto count = [](const auto& list) { return static_cast<uint32_t>(list.size()); };
    std::string index;
    AppendPlain(index, IndexHeader{.objects = count(objects),
                                   .assets = count(entries),
                                   .names = count(names),
                                   .links = count(links),
                                   .shapes = count(shapes.entries),
                                   .fields = count(fields.entries),
                                   .forms = count(forms.entries),
                                   .types = count(types.entries),
                                   .textBytes = count(texts.entries)});
    // The arrays carry no marks of their own; this order and the counts above tell where each
    // begins.
    AppendAll(index, objects);
    AppendAll(index, entries);
    AppendAll(index, names);
    AppendAll(index, links);
    AppendAll(index, shapes.entries);
    AppendAll(index, fields.entries);
    AppendAll(index, forms.entries);
    AppendAll(index, types.entries);
    AppendAll(index, texts.entries);
    return index;
}

// Finds only whole runs with equal bytes. In an empty text table "ab" with its final zero takes 0
// to 2, "c" then gets 3, and "ab" again gives 0.
template <class T> uint32_t BundleWriter::Array<T>::IndexOf(std::span<const T> run) {
    auto [known, isNew] = indices.try_emplace(std::string(reinterpret_cast<const char*>(run.data()), run.size_bytes()), entries.size());
    if (isNew) entries.insert(entries.end(), run.begin(), run.end());
    return known->second;
}

TextOffset BundleWriter::TextOf(std::string_view text) {
    const std::string ended(text);
    return texts.IndexOf(std::span(ended.c_str(), ended.size() + 1));
}

// What the number means depends on the kind: the length of an array or the shape of a struct. For
// other values it stays 0.
uint32_t BundleWriter::FormOf(const ValueType& type) {
    std::vector<ValueForm> run; // the elements of a list follow it
    for (const ValueType* value = &type; value; value = value->element) {
        uint32_t number = 0;
        if (value->kind == Kind::Array) number = static_cast<uint32_t>(value->items(nullptr).count);
        if (value->fields) {
            std::vector<const Field*> all;
            for (const Field& field : *value->fields) all.push_back(&field);
            number = ShapeOf(Shape::Struct, all, false);
        }
        run.push_back({static_cast<uint32_t>(value->kind), number});
    }
    return forms.IndexOf(run);
}

uint32_t BundleWriter::ShapeOf(TypeNumber type, std::span<const Field* const> written, bool hasData) {
    // Collected here first, since FormOf can itself add fields for nested structs, and a shape's
    // fields have to lie in one piece.
    std::vector<FieldEntry> run;
    for (const Field* field : written) run.push_back({TextOf(field->name), FormOf(*field->type)});
    const Shape shape{type, fields.IndexOf(run), static_cast<uint32_t>(run.size()), hasData};
    return shapes.IndexOf(std::span(&shape, 1));
}

} // namespace Builder
