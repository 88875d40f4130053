#include "engine/data/Lzma.h"

#include "engine/object/text/Numbers.h"

#include <lzma.h>

#include <memory>

namespace Engine {

static constexpr size_t propertiesSize = 5;

static std::string Convert(lzma_ret (*open)(lzma_stream*, const lzma_filter*), const lzma_filter* filters, std::string_view bytes,
                           size_t atMost) {
    lzma_stream stream = LZMA_STREAM_INIT;
    const std::unique_ptr<lzma_stream, void (*)(lzma_stream*)> closes(&stream, &lzma_end);
    lzma_ret state = open(&stream, filters);
    stream.next_in = reinterpret_cast<const uint8_t*>(bytes.data());
    stream.avail_in = bytes.size();
    std::string output;
    while (state == LZMA_OK && output.size() < atMost) {
        const size_t size = output.size();
        output.resize(std::min(atMost, std::max<size_t>(4096, size * 2)));
        stream.next_out = reinterpret_cast<uint8_t*>(output.data()) + size;
        stream.avail_out = output.size() - size;
        state = lzma_code(&stream, LZMA_FINISH);
        output.resize(output.size() - stream.avail_out);
    }
    if (state != LZMA_OK && state != LZMA_STREAM_END) throw FormatError("damaged LZMA data");
    return output;
}

std::string Lzma::Encode(std::string_view bytes) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    const lzma_filter filters[] = {{LZMA_FILTER_LZMA1, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    std::string properties(propertiesSize, '\0');
    lzma_properties_encode(filters, reinterpret_cast<uint8_t*>(properties.data()));
    return properties + Convert(&lzma_raw_encoder, filters, bytes, std::string::npos);
}

std::string Lzma::Decode(std::string_view bytes, size_t atMost) {
    if (bytes.size() < propertiesSize) throw FormatError("input .lzma is too short");
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1, nullptr}, {LZMA_VLI_UNKNOWN, nullptr}};
    if (lzma_properties_decode(filters, nullptr, reinterpret_cast<const uint8_t*>(bytes.data()), propertiesSize) != LZMA_OK)
        throw FormatError("damaged LZMA data");
    const std::unique_ptr<void, void (*)(void*)> options(filters[0].options, &free);
    uint32_t& window = static_cast<lzma_options_lzma*>(options.get())->dict_size; // needs no more than there will be
    window = static_cast<uint32_t>(std::min<size_t>(window, std::max<size_t>(atMost, LZMA_DICT_SIZE_MIN)));
    return Convert(&lzma_raw_decoder, filters, bytes.substr(propertiesSize), atMost);
}

} // namespace Engine
