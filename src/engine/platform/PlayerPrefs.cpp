/*
 * Keeps the preferences as one JSON object in memory, which the getters read and the setters
 * change without touching the disk. The first change after a save sets a deadline, and `Step`
 * writes the whole object once that has passed. `Load` replaces the object and forgets unsaved
 * changes, so it has to run before the first use.
 */
#include "engine/platform/PlayerPrefs.h"

#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr double saveDelay = 5;
Json::Value values = Json::Value::object();
bool isChanged = false;
double saveTime = 0;

fs::path File() { return fs::path(Application::GetPersistentDataPath()) / "preferences.json"; }

void NoteChange() {
    // Later changes don't move the deadline: those at 10 s and 14 s are both written at 15 s, so a
    // game that sets something in every frame still gets saved.
    if (!isChanged) saveTime = Time::Real() + saveDelay;
    isChanged = true;
}

void Set(const std::string& key, Json::Value value) {
    Json::Value& stored = values[key];
    // Numbers of different types can compare equal, as 1 and 1.0 do. Without the check of the
    // type, a float set over an equal int would be dropped, and `GetFloat` would go on returning
    // the default.
    if (stored.type() == value.type() && stored == value) return;
    stored = std::move(value);
    NoteChange();
}

} // namespace

int PlayerPrefs::GetInt(const std::string& key, int otherwise) { return Json::Get(values, key, otherwise); }
std::string PlayerPrefs::GetString(const std::string& key, const std::string& otherwise) { return Json::Get(values, key, otherwise); }
float PlayerPrefs::GetFloat(const std::string& key, float otherwise) {
    const auto found = values.find(key);
    return found != values.end() && found->is_number_float() ? found->get<float>() : otherwise;
}

void PlayerPrefs::SetInt(const std::string& key, int value) { Set(key, value); }
void PlayerPrefs::SetFloat(const std::string& key, float value) { Set(key, value); }
void PlayerPrefs::SetString(const std::string& key, const std::string& value) { Set(key, value); }

bool PlayerPrefs::HasKey(const std::string& key) { return values.contains(key); }
void PlayerPrefs::DeleteKey(const std::string& key) {
    if (values.erase(key) > 0) NoteChange();
}
void PlayerPrefs::DeleteAll() {
    if (!values.empty()) NoteChange();
    values.clear();
}

void PlayerPrefs::Save() {
    if (!isChanged) return;
    try {
        FileWriter::Write(File(), values.dump(1, ' ', false, Json::Value::error_handler_t::replace)); // scripts may store what is no UTF-8
        // Only after the write has returned: if it throws, the change stays noted.
        isChanged = false;
    } catch (const std::exception& error) {
        // Without a new deadline, `Step` would try again and log in every frame.
        saveTime = Time::Real() + saveDelay;
        Debug::LogError(std::string("[PlayerPrefs]Save, ") + error.what());
    }
}

void PlayerPrefs::Step() {
    if (isChanged && Time::Real() >= saveTime) Save();
}

void PlayerPrefs::Load() {
    values = Json::Value::object();
    isChanged = false;
    Debug::Guard("PlayerPrefs", "Load", [] { // the game starts all the same
        if (!fs::exists(File())) return;
        auto content = fs::is_regular_file(File()) ? Json::Parse(Files::Read(File())) : std::nullopt;
        if (content && content->is_object()) {
            values = std::move(*content);
            return;
        }
        // Clears the way for the rename, which can't put a file where a folder is.
        const fs::path aside = File().string() + ".damaged";
        Files::DeleteFolder(aside);
        fs::rename(File(), aside);
        Debug::LogError("[PlayerPrefs]damaged, now " + aside.string());
    });
}

} // namespace Engine
