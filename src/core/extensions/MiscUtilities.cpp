/*
 * Cuts the first balanced block after a header out of a text, brackets included: "a{b{c}d}e" with
 * the header "a" gives "{b{c}d}". The result is a view into `content` and must not outlive its
 * text.
 */
#include "core/extensions/MiscUtilities.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

std::string_view MiscUtilities::GetContentInBracket(std::string_view content, std::string_view header, char begin, char end) {
    const auto fail = [](std::string_view text) {
        Debug::LogError(Format("[MiscUtilities.GetContentInBracket] {0}", text));
        return std::string_view();
    };
    const size_t headerStart = content.find(header);
    if (headerStart == content.npos) return fail("Unable to find header in content!");
    // The search begins at the header's own start, so a bracket within the header counts as well.
    const size_t start = content.find(begin, headerStart);
    if (start == content.npos) return fail("Unable to find begin char after header!");
    int depth = 0;
    for (size_t i = start; i < content.size(); ++i) {
        if (content[i] == begin)
            ++depth;
        else if (content[i] == end && --depth == 0)
            return content.substr(start, i + 1 - start);
    }
    // The text ended before the depth returned to zero.
    return fail(Format("Broken pair found for {0} and {1}!", begin, end));
}

} // namespace Client
