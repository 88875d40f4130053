/*
 * Holds the text names that the sample's screens and scripts use against its language catalogs.
 * Both sides are gathered by plain text search into sets, so duplicates and order do not matter.
 */
#include "engine/data/Files.h"

#include <gtest/gtest.h>

#include <set>

using namespace Engine;

// The texts that begin behind `start`, up to the next quotation mark.
static std::set<std::string> Find(const std::string& text, const std::string& start) {
    std::set<std::string> found;
    for (size_t at = text.find(start); at != text.npos; at = text.find(start, at)) {
        at += start.size();
        // Without a closing quotation mark the rest of the text is taken, as substr cuts an
        // overlong count.
        found.insert(text.substr(at, text.find('"', at) - at));
    }
    return found;
}

// Players would read the name of the text.
TEST(Sample, WhatScreensAndScriptsShowIsThereInAllLanguages) {
    std::set<std::string> used;
    for (const char* files : {"*.prefab", "*.scene", "*.lua"})
        for (const auto& file : Files::List("sample/assets", files, true))
            for (const char* start : {R"("TextI18N": { "text": ")", "I18N.GetString \""}) used.merge(Find(Files::Read(file), start));
    // Had the patterns ceased to match, the set would be empty and the last loop would check
    // nothing.
    EXPECT_GT(used.size(), 10u);
    used.erase("{0}");
    const auto catalogs = Files::List("sample/assets/text");
    const auto namesIn = [](const auto& catalog) { return Find(Files::Read(catalog), "\nmsgid \""); };
    for (const auto& catalog : catalogs) {
        EXPECT_EQ(namesIn(catalog), namesIn(catalogs[0])) << catalog << " and " << catalogs[0];
        // An untranslated entry is empty with a blank line behind it; a text that goes on in the
        // next line does not match.
        EXPECT_EQ(Files::Read(catalog).find("msgstr \"\"\n\n"), std::string::npos) << catalog;
        for (const std::string& name : used) EXPECT_TRUE(namesIn(catalog).contains(name)) << name << " is missing in " << catalog;
    }
}
