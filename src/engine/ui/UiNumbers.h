#pragma once

namespace Engine {

// The numbers by which screens look and feel.
struct UiNumbers {
    static constexpr float pixelsPerUnit = 100;  // of sprites that appear in their own size
    static constexpr int mostTiles = 16000;      // of one tiled image
    static constexpr float furthestEffect = 600; // in each direction
    static constexpr int mostLayoutRounds = 8;   // a frame, as new sizes ask for new layouts
    static constexpr int mostLayoutPasses = 3;   // over one root, as long as children change their own sizes

    // Controls.
    static constexpr float toggleFade = 0.1f;    // seconds of a toggle's mark
    static constexpr float wheelNotch = 40;      // units that a scroll view moves
    static constexpr float restSpeed = 1;        // units a second below which scrolling ends
    static constexpr float restDistance = 0.1f;  // from an elastic edge
    static constexpr float elasticGive = 0.55f;  // of a finger's way past an elastic edge, at first
    static constexpr float dropdownFade = 0.15f; // seconds
    static constexpr int dropdownOrder = 30000;  // of the list; what closes it lies right below
    static constexpr float caretBlink = 0.53f;   // seconds on, and as long off
    static constexpr float caretWidth = 2;       // pixels

    // Texts.
    static constexpr int atlasWidth = 2048, firstAtlasHeight = 512, lastAtlasHeight = 4096; // pixels of a font's texture
    static constexpr int largestGlyph = 256;                                                // larger ones are made of it
    static constexpr int mostFlushes = 3;                                                   // of all fonts' textures a frame
    static constexpr float boldGrowth = 1.0f / 24;                                          // of the font size; at least half a pixel
    static constexpr float italicSlope = 0.2126f;                                           // 12 degrees
    static constexpr int spacesPerTab = 4;
    static constexpr float textTolerance = 0.5f; // pixels by which a text may leave its rectangle
    static constexpr float textMeshPixel = 0.1f; // of a text in the world, in units
    static constexpr int textMeshFontSize = 13;  // if it has none
};

} // namespace Engine
