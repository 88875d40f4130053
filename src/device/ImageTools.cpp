/*
 * Sends picture requests to the Java side and brings the answers back to the caller's action. Each
 * request makes its own listener that holds the action, so requests share no state and can't get
 * each other's results. The functions return before the answer is there; it arrives later as a
 * task on the main thread.
 */
#include "device/ImageTools.h"

#include "device/SdkScheduler.h"

namespace Kestrom {

namespace Java = Engine::Java;
using Values = SdkListener::Values;

// Paths are either texts or objects that can be converted to text.
static ImagePicker::Path PathAt(const Values& values, size_t index) {
    // No value and a null object both mean that there is no path. A text is taken as it is, and
    // another object is asked for its toString(). An index beyond the arguments throws, because of
    // at().
    if (std::holds_alternative<std::monostate>(values.at(index))) return {};
    const auto* object = std::get_if<std::shared_ptr<Java::Object>>(&values.at(index));
    if (!object) return TextAt(values, index);
    return *object ? ImagePicker::Path((*object)->Call<std::string>("toString")) : std::nullopt;
}

static void Pick(const char* method, int pickSize, int scaleSize, const ImagePicker::Complete& complete) {
    const std::shared_ptr<Java::Listener> listener = std::make_shared<SdkListener>(
        "com.kestrom.android.ImagePickListener",
        SdkListener::Handlers{{"onPick", [complete](const Values& values) { Raise(complete, PathAt(values, 0), PathAt(values, 1)); }}});
    Java::Class("com.kestrom.android.ImagePicker")->Call(method, pickSize, scaleSize, listener);
}

void ImagePicker::PickFromCamera(int pickSize, int scaleSize, const Complete& complete) {
    Pick("pickFromCamera", pickSize, scaleSize, complete);
}
void ImagePicker::PickFromPhoto(int pickSize, int scaleSize, const Complete& complete) {
    Pick("pickFromPhoto", pickSize, scaleSize, complete);
}

static std::shared_ptr<Java::Object> Tool() { return Java::Class("com.kestrom.android.ImageTool"); }

static std::shared_ptr<Java::Listener> ListenOnce(const ImageTool::Complete& complete) {
    // SdkListener copies the handler for each call, so the action sits behind a shared pointer.
    // Emptying a captured action would change only that one copy.
    const auto waiting = std::make_shared<ImageTool::Complete>(complete);
    return std::make_shared<SdkListener>(
        "com.kestrom.android.CallBack", SdkListener::Handlers{{"onCallback", [waiting](const Values& values) {
                                                                   // The exchange empties the holder before the action
                                                                   // runs, so a second callback for the same request
                                                                   // finds nothing to call, even if it comes from
                                                                   // within the action.
                                                                   Raise(std::exchange(*waiting, {}), BoolAt(values, 0), TextAt(values, 1));
                                                               }}});
}

bool ImageTool::IsPhotoPurview() { return Tool()->Call<bool>("isPhotoPurview"); }
void ImageTool::RequestPhotoPurview(const Complete& complete) { Tool()->Call("requestPhotoPurview", ListenOnce(complete)); }
void ImageTool::AddToPhoto(const std::string& filePath, const Complete& complete) {
    Tool()->Call("addToPhoto", filePath, ListenOnce(complete));
}

} // namespace Kestrom
