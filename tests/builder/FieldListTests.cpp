/*
 * Feeds the text that lists a type's fields back through the bundle writer, for the names that
 * ListTypes gives, and looks in the lists of two types for what they say a field takes.
 */
#include "builder/TextBundles.h"
#include "builder/textassets/FieldList.h"
#include "engine/content/SceneAsset.h"
#include "engine/scene/Component.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// So people can copy the list into a file and change what they like.
TEST(FieldListTest, WhatIsListedCanBeWritten) {
    const TemporaryFolder folder;
    const std::string types = Builder::ListTypes();
    size_t count = 0;
    // Trimmed first, as a line break at the end could give an empty name.
    for (const std::string_view name : Split(Trim(types), '\n')) {
        SCOPED_TRACE(name);
        const Type* type = Type::Find(name);
        ASSERT_TRUE(type);
        if (type->Is(SceneObject::StaticType()) || type->Is(SceneAsset::StaticType())) continue; // these have files of their own
        const bool isComponent = type->Is(Component::StaticType());
        const std::string fields = Builder::ListFields(*type);
        Builder::TextBundles bundles;
        // The fields of a component go among the components of a prefab; those of another type are
        // the whole asset file.
        bundles.Add("all", isComponent ? "a.prefab" : "a.asset", isComponent ? "{ \"components\": [" + fields + "] }" : fields);
        EXPECT_NO_THROW(bundles.Write("all", folder / "all")) << fields;
        ++count;
    }
    // Keeps the test from passing on a list that is nearly empty.
    EXPECT_GT(count, 100u);
}

TEST(FieldListTest, NamesWhatAFieldTakes) {
    const std::string fields = Builder::ListFields(*Type::Find("AudioItem"));
    EXPECT_NE(fields.find("\"playMode\": \"SequencePick\",  // SequencePick, ShufflePick, RandomPick"), fields.npos) << fields;
    EXPECT_NE(fields.find("\"subItems\": [],  // each {\"audioClip\":null,"), fields.npos) << fields;
    EXPECT_NE(fields.find("audioClip: AudioClip"), fields.npos) << fields;
    const std::string ofRecord = Builder::ListFields(*Type::Find("TerrainDetailObj"));
    EXPECT_NE(ofRecord.find("\"prefab\": null,  // SceneObject"), ofRecord.npos) << ofRecord;
}

} // namespace
