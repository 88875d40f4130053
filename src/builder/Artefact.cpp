/*
 * Packs an Asset into bytes and rebuilds it from them. The format has no tags or field names, so
 * Store and Restore must visit the same values in the same order, and a change to one needs the
 * matching change in the other. Lists are preceded by their length, and types are stored by full
 * name and looked up again on reading.
 */
#include "builder/Artefact.h"

#include "builder/Bytes.h"

#include <stdexcept>

namespace Builder {

namespace {

struct Reader {
    std::string_view rest;

    // Reads seven bits per byte, lowest group first; a byte of 128 or more says that another
    // follows. The bytes 172 and 2 give 44 + (2 << 7) = 300.
    uint64_t Size() {
        uint64_t size = 0;
        for (int shift = 0;; shift += 7) {
            const auto byte = static_cast<uint8_t>(Take(1)[0]);
            size |= uint64_t{byte & 127u} << shift;
            if (byte < 128) return size;
        }
    }
    std::string_view Take(size_t size) {
        // Checked before cutting, as substr would quietly return a shorter piece and a truncated
        // file would pass as complete.
        if (size > rest.size()) throw std::runtime_error("damaged");
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }
    std::string Text() { return std::string(Take(Size())); }
    const Type* TypeByName() {
        const Type* type = Type::Find(Text());
        return type ? type : throw std::runtime_error("unknown type");
    }
};

} // namespace

std::string Store(const Asset& asset) {
    std::string bytes;
    AppendText(bytes, asset.path);
    AppendSize(bytes, asset.scene);
    AppendSize(bytes, asset.objects.size());
    for (const Record& record : asset.objects) {
        AppendText(bytes, record.name);
        AppendSize(bytes, record.parts.size());
        for (const Record::Part& part : record.parts) {
            AppendText(bytes, part.type->fullName);
            AppendSize(bytes, part.hasData);
            AppendSize(bytes, part.fields.size());
            for (uint32_t field : part.fields) AppendSize(bytes, field);
        }
        AppendText(bytes, record.values);
        AppendSize(bytes, record.links.size());
        for (const Link& link : record.links) {
            AppendText(bytes, link.asset);
            AppendText(bytes, link.name);
            AppendText(bytes, link.type->fullName);
        }
    }
    return bytes;
}

Asset Restore(std::string_view bytes) {
    Reader reader{bytes};
    // Braces evaluate their items from left to right, so the path is read before the scene. With
    // parentheses the order would be open and the bytes could be misread.
    Asset asset{reader.Text(), static_cast<uint32_t>(reader.Size()), {}};
    for (uint64_t objects = reader.Size(); objects > 0; --objects) {
        Record& record = asset.objects.emplace_back(reader.Text());
        for (uint64_t parts = reader.Size(); parts > 0; --parts) {
            Record::Part& part = record.parts.emplace_back(reader.TypeByName());
            part.hasData = reader.Size();
            for (uint64_t fields = reader.Size(); fields > 0; --fields) part.fields.push_back(static_cast<uint32_t>(reader.Size()));
        }
        record.values = reader.Text();
        for (uint64_t links = reader.Size(); links > 0; --links) {
            // Both texts are read before the type, matching the order in which Store writes a
            // link.
            const std::string target = reader.Text(), name = reader.Text();
            record.links.push_back({target, name, reader.TypeByName()});
        }
    }
    return asset;
}

} // namespace Builder
