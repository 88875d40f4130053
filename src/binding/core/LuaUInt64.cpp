#include "binding/Table.h"

#include <bit>
#include <charconv>

// Unsigned 64-bit values for scripts, in three forms: signed 64-bit values, 8 bytes with the lowest first, and numbers with the same
// bits.

namespace Client {

class LuaUInt64 : public Sys::Object {
    ENGINE_TYPE(LuaUInt64, Sys::Object)
};
ENGINE_DESCRIBE(LuaUInt64) {}

using Bytes = std::vector<uint8_t>;

static uint64_t FromBytes(const Bytes& bytes) {
    if (bytes.size() < 8) throw std::invalid_argument("a 64-bit value has 8 bytes, not " + std::to_string(bytes.size()));
    uint64_t value = 0;
    for (int i = 7; i >= 0; --i) value = value << 8 | bytes[i];
    return value;
}
static Bytes ToBytes(uint64_t value) {
    Bytes bytes;
    for (int i = 0; i < 8; ++i) bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
    return bytes;
}
static Bytes FromString(std::string_view text) { // 0 unless it is a whole number
    uint64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return ToBytes(error == std::errc() && end == text.data() + text.size() ? value : 0);
}
static uint64_t Join(uint32_t high, uint32_t low) { return static_cast<uint64_t>(high) << 32 | low; }
static uint64_t BitsOf(double value) { return std::bit_cast<uint64_t>(value); }

static void Bind(ClassTable<LuaUInt64>& type) {
    type.Function("RShift", [](int64_t value, int count) { return static_cast<double>(value >> (count & 63)); })
        .Function("LShift",
                  [](int64_t value, int count) {
                      return static_cast<double>(static_cast<int64_t>(static_cast<uint64_t>(value) << (count & 63)));
                  })
        .Function("DAnd", [](int64_t left, int64_t right) { return static_cast<double>(left & right); })
        .Function("FromString", &FromString)
        .Function("And", [](const Bytes& left, const Bytes& right) { return ToBytes(FromBytes(left) & FromBytes(right)); })
        .Function("Or", [](const Bytes& left, const Bytes& right) { return ToBytes(FromBytes(left) | FromBytes(right)); })
        .Function("ToString", [](const Bytes& value) { return std::to_string(FromBytes(value)); })
        .Function("ToString", &LuaUInt64::ToString)
        .Function("LongLongToLuaNumber",
                  [](uint32_t high, uint32_t low) { return static_cast<double>(static_cast<int64_t>(Join(high, low))); })
        .Function("RShiftD", [](double value, int count) { return static_cast<double>(BitsOf(value) >> (count & 63)); })
        .Function("LShiftD", [](double value, int count) { return static_cast<double>(BitsOf(value) << (count & 63)); })
        .Function("DAndD", [](double left, uint64_t right) { return static_cast<double>(BitsOf(left) & right); })
        .Function("UIntUIntToDouble", [](uint32_t high, uint32_t low) { return std::bit_cast<double>(Join(high, low)); })
        .Constructor<>();
}
EXPOSE(ClassTable, LuaUInt64)

} // namespace Client
