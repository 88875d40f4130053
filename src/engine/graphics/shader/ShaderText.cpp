/*
 * Takes the text of a shader apart into properties, passes and kernels, and turns the numbers in
 * compiler messages back into files and lines. Plain lines are appended to the text that `target`
 * points at; lines that begin with `@` are looked up in a table of commands, some of which move
 * `target`. A pass begins with a copy of the settings gathered so far and gets the shared text
 * when it ends: at the next pass, the next sub-shader or the end. `#line` directives carry file
 * and line in one number, which `NameFiles` splits again.
 */
#include "engine/graphics/shader/ShaderText.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

namespace {

// A word of `@state` and the parts it sets. The value at offset n goes to the part `first + n`, so
// the parts of one word must follow one another in `StatePart` in the order of their values.
struct StateWord {
    std::string_view name;
    StatePart first;
    uint8_t count;
};
constexpr StateWord stateWords[] = {
    {"blend", StatePart::BlendSource, 4},  {"blendop", StatePart::BlendOperation, 1},
    {"ztest", StatePart::DepthTest, 1},    {"zwrite", StatePart::DepthWrite, 1},
    {"cull", StatePart::Cull, 1},          {"colormask", StatePart::ColorMask, 1},
    {"offset", StatePart::OffsetSlope, 2}, {"stencil", StatePart::Stencil, 5},
};

constexpr std::string_view defaultTextures[] = {"white", "black", "gray", "red", "bump"}; // as `DefaultTexture`

// Drivers forget the number of the source text, so the lines of each file have numbers of their own.
constexpr int linesAFile = 100000;

using Words = std::vector<std::string_view>;

// Cuts the line off at `//`, then splits it at blanks, among them the `\r` of Windows line ends.
// The words are views into the parsed text, so whatever outlives the parser has to be copied.
Words WordsOf(std::string_view line) {
    line = line.substr(0, line.find("//"));
    Words words;
    for (size_t at = 0; (at = line.find_first_not_of(" \t\r", at)) != line.npos;) {
        const size_t end = std::min(line.find_first_of(" \t\r", at), line.size());
        words.push_back(line.substr(at, end - at));
        at = end;
    }
    return words;
}

// Goes through the text line by line. What stands before the first pass belongs to all passes, what stands between a pass and its first
// stage to both stages.
class Parser {
public:
    ShaderText result;

    Parser(std::string_view text, std::string_view file) : rest(text) { result.files.emplace_back(file); }

    void Run() {
        while (!rest.empty()) {
            const size_t end = std::min(rest.find('\n'), rest.size());
            const std::string_view lineText = rest.substr(0, end);
            // The last line may lack its line break. Then `end + 1` lies behind the text, and
            // `remove_prefix` must not be given more than there is.
            rest.remove_prefix(std::min(end + 1, rest.size()));
            if (!lineText.starts_with('@'))
                (*target += lineText) += '\n';
            else
                Obey(WordsOf(lineText));
            // Counted only after the line was obeyed, so that errors name the line itself.
            // `SetSourceLine` allows for this step.
            ++line;
        }
        // No further command ends the last pass, so its stages would lack the shared text without
        // this.
        EndPart();
        if (result.name.empty()) Fail("a shader begins with `@shader NAME` or `@compute NAME`");
        // Equal means that there is neither a pass nor a kernel, or that there are both; either is
        // refused.
        if (result.subShaders.empty() == result.kernels.empty()) Fail("a shader has passes, a compute shader has kernels");
        // Stable, so sub-shaders of the same level stay in the order of the text.
        std::ranges::stable_sort(result.subShaders, std::greater(), &ShaderText::SubShader::level);
    }

private:
    struct Shared { // by all passes that follow
        std::string text;
        ShaderText::Pass pass;
        int queue = RenderQueue::geometry;
    };

    std::string_view rest;
    int line = 1, file = 0;
    Shared ofFile, ofSubShader;
    std::string passText; // for both of its stages
    // Points into the `passes` of the last sub-shader and is null outside a pass. `EndPart` has to
    // clear it before another pass or sub-shader is added, since the vectors may then move their
    // elements.
    ShaderText::Pass* pass = nullptr;
    bool isInSubShader = false;
    // Points at a string of this parser or inside `result`. A command that adds to `subShaders`,
    // `passes` or `kernels` has to set it again through `Continue`, as the string may have moved.
    std::string* target = &ofFile.text;

    [[noreturn]] void Fail(const std::string& what) const {
        throw FormatError(Format("{0}:{1}: {2}", result.files[static_cast<size_t>(file)], line, what));
    }
    void Expect(bool condition, const char* what) const {
        if (!condition) Fail(what);
    }

    // Adds the following text there, after a line with the number of its first line.
    void Continue(std::string& there, int from) {
        target = &there;
        there += Format("#line {0}\n", file * linesAFile + from);
    }
    Shared& Scope() { return isInSubShader ? ofSubShader : ofFile; }
    // States and keywords inside a pass change that pass alone. Before it they change the scope,
    // from which later passes are copied.
    ShaderText::Pass& PassScope() { return pass ? *pass : Scope().pass; }

    struct Command {
        std::string_view word;
        size_t least; // words behind it
        void (Parser::*obey)(const Words&);
        bool movesOn = false; // the text that follows belongs elsewhere; else an empty line keeps the count
    };
    // Written out because the table is defined below the class, while `Obey` needs its end. Raise
    // it with each new command, as a longer table does not compile.
    static constexpr size_t commandCount = 12;
    static const Command commands[commandCount];

    void Obey(const Words& words) {
        // There is at least one word: the line begins with `@`, and a comment can only start
        // behind that.
        const auto command = std::ranges::find(commands, words[0], &Command::word);
        if (command == std::end(commands)) Fail(Format("there is no line {0}", words[0]));
        // `words` also holds the command itself, so `@from` with `least` 2 needs three words.
        if (words.size() <= command->least) Fail("something is missing in this line");
        (this->*command->obey)(words);
        if (!command->movesOn) *target += '\n';
    }

    void SetName(const Words& words) { result.name = words[1]; }
    void SetQueue(const Words& words) { Scope().queue = ParseInt(words[1]); }

    void SetSourceLine(const Words& words) {
        const auto known = std::ranges::find(result.files, words[1]);
        // Taken before the name is added: for a new name `known` is the end, whose distance is the
        // index the name is about to get. Adding it may also make `known` invalid.
        file = static_cast<int>(known - result.files.begin());
        if (known == result.files.end()) result.files.emplace_back(words[1]);
        // After `@from a.glsl 10` this is 9, the directive says 10, and `Run` counts up to 10 for
        // the line that follows.
        line = ParseInt(words[2]) - 1;
        Continue(*target, line + 1);
    }

    void BeginSubShader(const Words& words) {
        // Has to come first, as the open pass still needs the text of the scope it began in.
        EndPart();
        isInSubShader = true;
        // Starts with what the file has gathered. Later settings go to this copy only, so the next
        // sub-shader does not see them.
        ofSubShader = ofFile;
        result.subShaders.push_back({.level = ParseInt(words[1])});
        Continue(ofSubShader.text, line + 1);
    }

    void BeginPass(const Words& words) {
        EndPart();
        // Passes without a `@subshader` line before them share one of level 0.
        if (result.subShaders.empty()) result.subShaders.emplace_back();
        ShaderText::SubShader& owner = result.subShaders.back();
        // Read as a pass begins, so `@queue` has to stand before the pass. With several passes the
        // last one decides for the sub-shader.
        owner.queue = Scope().queue;
        pass = &owner.passes.emplace_back(Scope().pass);
        if (words.size() > 1) pass->name = words[1];
        const bool hasTag = words.size() > 2 && words[2].starts_with("tag=");
        // `@pass Shadow tag=Depth` gives the tag "Depth", `@pass Shadow` gives "Shadow", and a
        // pass without a name gets the fixed one.
        pass->tag = hasTag ? words[2].substr(4) : words.size() > 1 ? words[1] : "SRPDefaultUnlit";
        Continue(passText, line + 1);
    }

    void BeginStage(const Words& words) {
        if (!pass) Fail("a stage stands in a pass");
        std::string& stage = words[0] == "@vertex" ? pass->vertex : pass->fragment;
        // `Continue` writes a `#line` at once, so a stage that has begun is not empty even if no
        // text follows. `EndPart` relies on this too.
        if (!stage.empty()) Fail("the pass has this stage already");
        Continue(stage, line + 1);
    }

    void BeginKernel(const Words& words) {
        // From here on no plain line goes to `ofFile.text` any more, so it is complete and can be
        // copied now, and each kernel gets the same.
        result.kernels.push_back({std::string(words[1]), ofFile.text});
        Continue(result.kernels.back().text, line + 1);
    }

    // Puts the shared texts before those of the pass' stages.
    void EndPart() {
        if (!pass) return;
        Expect(!pass->vertex.empty() && !pass->fragment.empty(), "a pass has a vertex and a fragment stage");
        // In a sub-shader the scope's text already starts with that of the file, so the order is
        // file, sub-shader, pass, stage.
        for (std::string* stage : {&pass->vertex, &pass->fragment}) stage->insert(0, Scope().text + passText);
        pass = nullptr;
        passText.clear();
    }

    void AddProperty(const Words& words) {
        ShaderText::Property& property = result.properties.emplace_back(std::string(words[1]));
        if (words[2].starts_with("texture")) {
            const auto known = std::ranges::find(defaultTextures, words.size() > 3 ? words[3] : "white");
            Expect(known != std::end(defaultTextures), "textures are white, black, gray, red or bump");
            property.texture = static_cast<DefaultTexture>(known - defaultTextures);
            return;
        }
        const bool isVector = words[2] == "vector" || words[2] == "color";
        Expect(isVector || words[2] == "float" || words[2] == "int", "a property is a float, int, vector, color or texture");
        // Filled with zeros, so `@property _Tint color 1 0.5` gives 1, 0.5, 0, 0. Words beyond the
        // size are ignored.
        property.numbers.resize(isVector ? 4 : 1);
        for (size_t i = 0; i < property.numbers.size() && i + 3 < words.size(); ++i) property.numbers[i] = ParseFloat(words[i + 3]);
    }

    void AddKeywords(const Words& words) {
        // May already hold keywords copied from the scope. They count towards the 64, but a
        // repeated one counts once.
        std::vector<std::string>& keywords = PassScope().keywords;
        for (size_t i = 1; i < words.size(); ++i)
            if (!std::ranges::count(keywords, words[i])) keywords.emplace_back(words[i]);
        Expect(keywords.size() <= 64, "a pass knows at most 64 keywords");
    }

    void AddState(const Words& words) {
        for (size_t i = 1; i < words.size();) {
            const auto state = std::ranges::find(stateWords, words[i], &StateWord::name);
            Expect(state != std::end(stateWords), "there is no such state");
            const size_t first = ++i;
            // Stops at the next name of a state, so one line can set several. A property that is
            // named like a state can therefore not be a value.
            for (; i < words.size() && i < first + state->count && IsValue(words[i]); ++i) SetState(*state, i - first, words[i]);
            Expect(i > first, "the state lacks its value");
            // In `@state blend _Src _Dst cull _Cull` `first` is 2 and `i` stops at 4, so the parts
            // at offsets 2 and 3 take words 2 and 3 again.
            if (state->name == "blend" && i == first + 2) // the same for alpha
                for (size_t part = 2; part < 4; ++part) SetState(*state, part, words[first + part - 2]);
        }
    }
    static bool IsValue(std::string_view word) { return !std::ranges::count(stateWords, word, &StateWord::name); }
    void SetState(const StateWord& state, size_t offset, std::string_view value) {
        const auto part = static_cast<StatePart>(static_cast<size_t>(state.first) + offset);
        ShaderText::Pass& to = PassScope();
        // The last line for a part counts. A name left from an earlier line or from the scope
        // would still be read at every draw and hide a new number.
        std::erase_if(to.stateNames, [part](const ShaderText::StateName& name) { return name.part == part; });
        // Back to the default, which stays if the value is the name of a property.
        to.state[part] = PassState()[part];
        if (const auto number = TryParseFloat(value))
            to.state[part] = *number;
        else
            to.stateNames.push_back({part, std::string(value)});
    }
};

const Parser::Command Parser::commands[] = {
    {"@from", 2, &Parser::SetSourceLine, true},
    {"@shader", 1, &Parser::SetName},
    {"@compute", 1, &Parser::SetName},
    {"@property", 2, &Parser::AddProperty},
    {"@keywords", 1, &Parser::AddKeywords},
    {"@state", 1, &Parser::AddState},
    {"@queue", 1, &Parser::SetQueue},
    {"@subshader", 1, &Parser::BeginSubShader, true},
    {"@pass", 0, &Parser::BeginPass, true},
    {"@vertex", 0, &Parser::BeginStage, true},
    {"@fragment", 0, &Parser::BeginStage, true},
    {"@kernel", 1, &Parser::BeginKernel, true},
};

} // namespace

ShaderText ShaderText::Parse(std::string_view text, std::string_view file) {
    Parser parser(text, file);
    parser.Run();
    // A member is not moved by a plain `return`, so all texts would be copied without `std::move`.
    return std::move(parser.result);
}

// Does not return null for a faulty text. Since `Parse` refuses a shader with neither passes nor
// kernels, a result without both tells that it failed.
std::unique_ptr<ShaderText> ShaderText::ParseOrLog(std::string_view text, std::string_view name) {
    try {
        return std::make_unique<ShaderText>(Parse(text, name.empty() ? "shader" : name));
    } catch (const std::exception& error) {
        Debug::LogError("[Shader]" + std::string(error.what()));
        return std::make_unique<ShaderText>();
    }
}

// Compilers write "0:12(5): error: ..." with the number of the text, of which they get only one.
std::string ShaderText::NameFiles(std::string_view messages) const {
    const auto isDigit = [&](size_t at) { return at < messages.size() && messages[at] >= '0' && messages[at] <= '9'; };
    std::string named;
    for (size_t at = 0; at < messages.size();) {
        // A digit before the match means that this 0 ends a longer number, as in "10:5".
        if (!messages.substr(at).starts_with("0:") || !isDigit(at + 2) || (at > 0 && isDigit(at - 1))) {
            named += messages[at++];
            continue;
        }
        size_t end = at += 2;
        while (isDigit(end)) ++end;
        const int number = ParseInt(messages.substr(at, end - at));
        const auto file = static_cast<size_t>(number / linesAFile);
        named += Format("{0}:{1}", file < files.size() ? files[file] : "?", number % linesAFile);
        at = end;
    }
    return named;
}

} // namespace Engine
