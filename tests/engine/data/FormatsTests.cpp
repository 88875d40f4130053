/*
 * Checks the readers and writers of data formats against known results: Base64, LZMA, digests and
 * signatures, JSON fields, plural rules and message catalogs. Where there are two directions, both
 * are tried. Broken input is given to most of them to see how they refuse it, by an exception, an
 * empty result or the fallback of the caller. CatalogFile builds the binary catalogs that the last
 * test reads, in both byte orders.
 */
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Json.h"
#include "engine/data/Lzma.h"
#include "engine/data/MessageCatalog.h"
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::literals;

TEST(Base64, BothWays) {
    // The last case needs the suffix sv, since its bytes contain a zero at which a plain literal
    // would end. Its text has both a plus and slashes in it.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xff\xfe\0\xfb"sv, "//4A+w=="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Base64::Encode(bytes), text);
        EXPECT_EQ(Base64::Decode(text), bytes);
    }
    // White space is skipped wherever it stands, even within a group of four.
    EXPECT_EQ(Base64::Decode(" Zm9v\r\n\tYmFy \n"), "foobar");
    // Too few or too many padding signs, padding before the end, the minus of the URL alphabet and
    // a lone letter after a full group are all errors.
    for (const char* wrong : {"Zg", "Zg=", "Zg===", "Z===", "====", "Zg==Zg==", "Zm9-", "Zm=v", "Zm9vY"})
        EXPECT_THROW(Base64::Decode(wrong), FormatError) << wrong;
}

TEST(Lzma, BothWays) {
    const std::string text(100'000, 'x');
    for (const std::string& bytes : {std::string(), std::string("a"), text}) EXPECT_EQ(Lzma::Decode(Lzma::Encode(bytes), 200'000), bytes);
    // The second argument limits the output: a longer text is cut there and is no error.
    EXPECT_EQ(Lzma::Decode(Lzma::Encode(text), 1000), text.substr(0, 1000));
    const std::string foreign = FromHex("5d0000800000341a5cfffffffff0000000"); // by another program: "hi"
    EXPECT_EQ(Lzma::Decode(foreign, 10), "hi");
    // Both cuts end within the header of 13 bytes, and a first byte of 255 is above 224, the
    // highest that the format allows.
    for (const std::string& wrong : {foreign.substr(0, 4), foreign.substr(0, 9), "\xFF" + foreign.substr(1)})
        EXPECT_THROW(Lzma::Decode(wrong, 10), FormatError);
}

TEST(Digest, KnownValues) {
    EXPECT_EQ(Hex(Digest::Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Hex(Digest::Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");

    const TemporaryFolder folder;
    const std::string content(200'000, 'x');
    FileWriter::Write(folder / "file", content);
    EXPECT_EQ(Digest::Md5OfFile(folder / "file"), Digest::Md5(content));
    EXPECT_THROW(Digest::Md5OfFile(folder / "missing"), std::filesystem::filesystem_error);
    EXPECT_NE(Digest::RandomBytes(16), Digest::RandomBytes(16));
}

TEST(Digest, Signatures) {
    const std::string privateKey = FromHex("4cc0bbe6d2fb48242cf0f6ae9e468999c0b87fd57e9eccb90b6ea340e32da108");
    const std::string publicKey = FromHex("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c");
    const std::string signature = FromHex("92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                                          "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00");
    EXPECT_EQ(Digest::PublicKey(privateKey), publicKey);
    // Compares the whole signature, so the same key and text have to give the same bytes each
    // time.
    EXPECT_EQ(Digest::Sign(privateKey, "\x72"), signature);
    EXPECT_TRUE(Digest::Verify(publicKey, "\x72", signature));
    EXPECT_FALSE(Digest::Verify(publicKey, "\x73", signature));
    EXPECT_FALSE(Digest::Verify(publicKey, "\x72", ""));
    EXPECT_FALSE(Digest::Verify("", "\x72", signature));
    // Verify answers false to a key or signature of the wrong length, but Sign cannot give a
    // result and throws.
    EXPECT_THROW(Digest::Sign("short", "text"), std::runtime_error);
}

TEST(Json, ReadsOnlyWhatIsOfTheAskedType) {
    EXPECT_FALSE(Json::Parse("{\"a\": "));
    const auto object =
        *Json::Parse(R"({"text": "1.10", "whole": 3, "much": 5000000000, "part": 1.5, "yes": true, "list": [1, 2], "none": null})");
    // The type of the fallback is the type asked for. A value of another type gives the fallback
    // and is not converted, so the number 3 does not become a text.
    EXPECT_EQ(Json::Get(object, "text", "no"), "1.10");
    EXPECT_EQ(Json::Get(object, "whole", "no"), "no");
    EXPECT_EQ(Json::Get(object, "whole", 7), 3);
    // 5000000000 is above 2147483647, the largest int, so the fallback comes instead of a cut
    // number. The next line has room for it.
    EXPECT_EQ(Json::Get(object, "much", 7), 7);
    EXPECT_EQ(Json::Get(object, "much", int64_t{7}), 5'000'000'000);
    // A number with a fraction is not rounded to an int, while a whole one may be read as a
    // double.
    EXPECT_EQ(Json::Get(object, "part", 7), 7);
    EXPECT_EQ(Json::Get(object, "part", 7.0f), 1.5f);
    EXPECT_EQ(Json::Get(object, "whole", 7.0), 3.0);
    EXPECT_EQ(Json::Get(object, "yes", false), true);
    EXPECT_EQ(Json::Get(object, "whole", false), false);
    EXPECT_EQ(Json::Get(object, "list", std::vector<int>()), (std::vector{1, 2}));
    EXPECT_EQ(Json::Get(object, "none", "no"), "no");
    EXPECT_EQ(Json::Get(object, "missing", "no"), "no");
    EXPECT_EQ(Json::Get(object, "text", Json::Value::object()), Json::Value::object());
    EXPECT_EQ(Json::Get(Json::Value(3), "text", "no"), "no");
}

TEST(PluralRule, TakesTheExpressionsOfCatalogs) {
    const PluralRule russian("(n%10==1 && n%100!=11 ? 0 : n%10>=2 && n%10<=4 && (n%100<10 || n%100>=20) ? 1 : 2)");
    // 11 ends in 1 but is excluded by n%100, and 112 ends in 2 but has 12 as its last two digits,
    // so both get form 2. 104 passes with 4 and gets form 1. -21 counts like 21.
    const std::pair<int64_t, uint64_t> forms[] = {{0, 2}, {1, 0}, {2, 1}, {5, 2}, {11, 2}, {12, 2}, {21, 0}, {-21, 0}, {104, 1}, {112, 2}};
    for (const auto& [number, form] : forms) EXPECT_EQ(russian.FormOf(number), form) << number;
    // With n = 7: 7 - 4 + 1 is 4 when taken from the left, 7 / 2 is 3 in whole numbers, and the
    // chain of conditions ends in its last branch. A remainder by zero gives 0 and does not stop
    // the program.
    const std::pair<const char*, uint64_t> values[] = {
        {"n - 2 * 2 + 1", 4}, {"!n || n / 2 == 3", 1}, {"n > 7 ? 1 : n <= 3 ? 2 : 3", 3}, {"n % 0", 0}};
    for (const auto& [formula, value] : values) EXPECT_EQ(PluralRule(formula).FormOf(7), value) << formula;
    for (const char* bad : {"", "n !", "(n", "n ? 1", "m", "n n"}) EXPECT_THROW(PluralRule{bad}, std::runtime_error) << bad;
    // So many open brackets must end in an exception before the nesting uses up the stack.
    EXPECT_THROW(PluralRule(std::string(1'000'000, '(')), std::runtime_error);
}

// A file as `msgfmt` writes it, in either byte order.
static std::string CatalogFile(const std::vector<std::pair<std::string, std::string>>& texts, bool isTurned = false) {
    std::string file, content;
    const auto add = [&](size_t number) {
        const auto value = isTurned ? __builtin_bswap32(static_cast<uint32_t>(number)) : static_cast<uint32_t>(number);
        file.append(reinterpret_cast<const char*>(&value), sizeof(value));
    };
    // The header has 7 numbers of 4 bytes. Each text takes 16 more, for a length and a position in
    // each of two tables. With four texts the content starts at 28 + 64 = 92.
    const size_t start = 28 + 16 * texts.size();
    // The first number tells a reader the byte order. 28 is where the table of originals starts,
    // and that of the translations follows after 8 bytes per text, at 60 for four.
    for (const size_t number : {size_t(0x950412de), size_t(0), texts.size(), size_t(28), 28 + 8 * texts.size(), size_t(0), size_t(0)})
        add(number);
    // The first round fills the table of originals and the second that of the translations.
    for (auto side : {&std::pair<std::string, std::string>::first, &std::pair<std::string, std::string>::second})
        for (const auto& text : texts) {
            // The length leaves out the closing zero, which is added to the content all the same.
            // Positions count from the start of the file.
            add((text.*side).size());
            add(start + content.size());
            content += text.*side + '\0';
        }
    return file + content;
}

TEST(MessageCatalog, GivesTextsByContextAndNumber) {
    // The character 4 parts a context from its text, and a zero parts the singular from the
    // plural. The rule n > 1 makes 0 a singular, unlike in English.
    const std::vector<std::pair<std::string, std::string>> texts = {{"", "Plural-Forms: nplurals=2; plural=n > 1;\n"},
                                                                    {"menu\4Open", "Ouvrir"},
                                                                    {"Open", "Ouvert"},
                                                                    {"{0} goose\0{0} geese"s, "{0} oie\0{0} oies"s}};
    for (const bool isTurned : {false, true}) {
        const MessageCatalog catalog(CatalogFile(texts, isTurned));
        EXPECT_EQ(catalog.Text("", "Open"), "Ouvert");
        EXPECT_EQ(catalog.Text("menu", "Open"), "Ouvrir");
        // An unknown context gives back the original, not the translation that has no context.
        EXPECT_EQ(catalog.Text("door", "Open"), "Open");
        // The entry for this original holds the catalog's header, which is not given out as a
        // text.
        EXPECT_EQ(catalog.Text("", ""), "");
        EXPECT_EQ(catalog.Plural("", "{0} goose", "{0} geese", 0), "{0} oie");
        EXPECT_EQ(catalog.Plural("", "{0} goose", "{0} geese", 2), "{0} oies");
        EXPECT_EQ(catalog.Plural("", "hen", "hens", 1), "hen");
        // Without an entry the English rule applies, where only 1 is singular, so the 0 that gave
        // "oie" above gives "hens" here.
        EXPECT_EQ(catalog.Plural("", "hen", "hens", 0), "hens");
    }
    const std::string whole = CatalogFile(texts);
    // Stops short of the cut that would remove only the closing zero. Each one tried also takes
    // away part of a text, a table or the header and has to be refused.
    for (size_t size = 0; size < whole.size() - 1; ++size) EXPECT_THROW(MessageCatalog(whole.substr(0, size)), std::runtime_error) << size;
}
