#include "core/files/DownloadHandlerFile.h"

#include "core/files/DataFolder.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/data/Digest.h"
#include "engine/object/text/Text.h"

namespace Client {

ENGINE_DESCRIBE(DownloadHandlerFile) {}

int64_t DownloadHandlerFile::Resume() {
    if (!md5.empty() && !Hash128::Parse(md5).IsValid()) throw std::invalid_argument("this is no MD5: " + md5); // it becomes part of a name
    writer = std::make_unique<FileWriter>(FilePlace(InDataFolder(path)), md5);
    const int64_t size = writer->GetSize();
    writer->CutTo(size > longest ? 0 : std::max<int64_t>(size - 1, 0)); // servers refuse to send the rest if there is none
    return writer->GetSize();
}

// What comes may also be the login page of a foreign network. So the piece stays until the file is there.
void DownloadHandlerFile::BeginAnew() {
    earlier = std::move(writer);
    writer = std::make_unique<FileWriter>(FilePlace(InDataFolder(path)));
}

// Else it would fill the device in vain, again and again.
void DownloadHandlerFile::ReceiveContentLength(int64_t length) {
    if (!writer || writer->HasRoom(length)) return;
    if (earlier) earlier->CutTo(0); // all of it comes anew
    writer->NeedRoom(length);
}

bool DownloadHandlerFile::ReceiveData(std::string_view bytes) {
    if (writer) writer->Write(bytes);
    return writer != nullptr;
}

void DownloadHandlerFile::CompleteContent() {
    if (md5.empty() || !writer) return;
    digest = std::make_shared<std::array<std::byte, 16>>();
    digesting = Jobs::ParallelFor(1, 1, [file = writer->GetPath(), digest = digest](int) { *digest = Digest::Md5OfFile(file); });
}

bool DownloadHandlerFile::Fits() {
    digesting.Complete();
    if (md5.empty() || (digest && Hex(*digest) == ToLower(md5))) return true;
    if (writer) writer->CutTo(0);
    return false;
}

void DownloadHandlerFile::Finish() {
    if (!writer || !Fits()) throw std::runtime_error("what came for " + path + " is another file");
    if (!isNamedLater) GiveName();
}

void DownloadHandlerFile::GiveName() {
    writer->Finish();
    if (earlier) earlier->CutTo(0);
    GiveUp();
}

void DownloadHandlerFile::GiveUp() {
    writer = nullptr;
    earlier = nullptr;
}

void DownloadHandlerFile::Dispose() {
    if (writer) writer->CutTo(0);
    GiveUp();
}

} // namespace Client
