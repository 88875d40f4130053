#include "core/host/encryption/FileNameWords.h"

#include <array>
#include <cstdint>
#include <cstdlib>

namespace Client {

// Each word joins one of the first kind with one of the second.
static constexpr std::array qualities = {
    "amber",    "ancient", "azure",  "bold",    "brave",  "bright", "brisk",  "broad",  "bronze",  "calm",    "candid",  "careful",
    "cheerful", "clear",   "clever", "cloudy",  "cobalt", "cold",   "coral",  "cosmic", "crimson", "crisp",   "curious", "curly",
    "daring",   "dark",    "deep",   "distant", "dry",    "dusty",  "eager",  "early",  "easy",    "elegant", "emerald", "empty",
    "faint",    "fair",    "famous", "fancy",   "fast",   "fierce", "fine",   "firm",   "flat",    "fluffy",  "fresh",   "frosty",
    "gentle",   "giant",   "gilded", "glad",    "golden", "grand",  "gray",   "green",  "happy",   "hardy",   "hasty",   "hazel",
    "heavy",    "hidden",  "high",   "hollow",  "honest", "humble", "icy",    "idle",   "indigo",  "ivory",   "jade",    "jolly",
    "keen",     "kind",    "large",  "late",    "lively", "lofty",  "lone",   "long",   "loud",    "lucky",   "lunar",   "magic",
    "marble",   "mellow",  "merry",  "mighty",  "mild",   "misty",  "modest", "mossy",  "narrow",  "neat",    "nimble",  "noble",
    "olive",    "open",    "pale",   "patient", "plain",  "polar",  "polite", "proud",  "pure",    "quick",   "quiet",   "rapid",
    "rare",     "ready",   "red",    "rich",    "rosy",   "round",  "royal",  "rugged", "rustic",  "sandy",   "scarlet", "secret",
};
static constexpr std::array things = {
    "acorn",   "anchor",  "apple",    "arrow",    "badge",    "bamboo",  "barrel",  "basket",  "beacon",  "bell",    "bench",   "berry",
    "birch",   "blanket", "boat",     "bonfire",  "book",     "bottle",  "boulder", "branch",  "bread",   "bridge",  "brook",   "broom",
    "bucket",  "button",  "cabin",    "candle",   "canoe",    "canyon",  "castle",  "cave",    "cedar",   "chair",   "cherry",  "cliff",
    "clock",   "cloud",   "clover",   "coat",     "compass",  "copper",  "cottage", "cradle",  "crane",   "creek",   "crown",   "cup",
    "curtain", "daisy",   "desert",   "dove",     "drum",     "eagle",   "ember",   "falcon",  "feather", "fence",   "fern",    "field",
    "finch",   "flute",   "forest",   "fountain", "fox",      "garden",  "gate",    "glacier", "glove",   "grove",   "hammer",  "harbor",
    "harp",    "hawk",    "hazelnut", "heron",    "hill",     "honey",   "horn",    "island",  "ivy",     "jar",     "jasmine", "kettle",
    "key",     "kite",    "ladder",   "lake",     "lamp",     "lantern", "leaf",    "lemon",   "lily",    "lion",    "lotus",   "maple",
    "meadow",  "mill",    "mirror",   "moon",     "mountain", "needle",  "nest",    "oak",     "oar",     "orchard", "otter",   "owl",
    "paddle",  "palace",  "parcel",   "path",     "pearl",    "pebble",  "pepper",  "pine",    "planet",  "plum",    "pond",    "poppy",
};
static_assert(qualities.size() * things.size() >= FileNameWords::count);

std::string FileNameWords::Get(int index) {
    const size_t word = static_cast<size_t>(std::abs(int64_t{index}) % count);
    return std::string(qualities[word / things.size()]) + "_" + things[word % things.size()];
}

} // namespace Client
