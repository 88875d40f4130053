#include "builder/bakes/Bake.h"
#include "builder/importers/Picture.h"
#include "engine/content/TextAsset.h"
#include "engine/data/Base64.h"
#include "engine/data/Lzma.h"

namespace Builder {

// Turns a grey picture, whose values are ground types, into text for `GridFindWay`: a line with width and height, and then the cells.
void BakeGrid(const Authored& parameters, Import& import) {
    const std::filesystem::path file = FindPicture(parameters["picture"]);
    if (file.empty()) return;
    const Pixels pixels = Pixels::Read(file, import);
    std::string cells;
    for (int y = pixels.height; y-- > 0;)
        for (int x = 0; x < pixels.width; ++x) cells += static_cast<char>(*pixels.At(x, y));
    import.Add<TextAsset>(import.name, json::object(),
                          std::to_string(pixels.width) + " " + std::to_string(pixels.height) + "\n" + Base64::Encode(Lzma::Encode(cells)) +
                              "\n");
}

} // namespace Builder
