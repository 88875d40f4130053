/*
 * Keeps the chosen language and its message catalog, and looks up texts in it. Begin picks a
 * language and tries to read its catalog within the call; if that fails, and for SetLanguage,
 * LoadCatalog starts a routine for it. A catalog that arrives goes through Use, which swaps it in
 * and calls the listeners. The state is shared by the whole program, and without a catalog texts
 * come back as written.
 */
#include "ui/text/I18N.h"

#include "assets/AssetManager.h"
#include "core/Scheduler.h"
#include "core/log/LogSystem.h"
#include "engine/content/Resources.h"
#include "engine/content/TextAsset.h"
#include "engine/data/MessageCatalog.h"

namespace Kestrom {

void LanguageTable::Entry::Describe(TypeBuilder<Entry>& type) { type.Field("Language", &Entry::Language).Field("Asset", &Entry::Asset); }
ENGINE_DESCRIBE(LanguageTable) { type.Field("entries", &LanguageTable::entries); }
ENGINE_DESCRIBE(I18NCatalog) {}
ENGINE_DESCRIBE(I18NFont) {}

// The first of several entries for a language counts. The pointer leads into the list and holds
// only while that is unchanged.
const LanguageTable::Entry* LanguageTable::Find(SystemLanguage language) const {
    const auto found = std::ranges::find(entries, language, &Entry::Language);
    return found == entries.end() ? nullptr : &*found;
}

namespace {

SystemLanguage language = SystemLanguage::Unknown; // until one is chosen
SystemLanguage wanted = SystemLanguage::Unknown;   // whose catalog was asked for last
std::unique_ptr<MessageCatalog> catalog;
I18N::LanguageListeners listeners;
int changes = 0;

const Logger& Log() { return LogSystem::GetLogger("I18N"); }

// The counter rises before the listeners run, so one that reads it sees the new value. An
// exception in one listener is logged, and the others still get their call.
void Notify() {
    ++changes;
    listeners.ForEach([](const std::function<void()>& task) {
        try {
            task();
        } catch (const std::exception& error) {
            Log().Log(LogSeverity::Error, error);
        }
    });
}

void Use(const AssetID& id, const TextAsset* file) {
    try {
        if (!file) throw std::runtime_error("no text asset");
        // If there is no file or it can't be parsed, the assignment is not reached and the former
        // catalog stays; the listeners are told all the same.
        catalog = std::make_unique<MessageCatalog>(file->GetText());
    } catch (const std::exception&) {
        Log().LogError("Load catalog table {0} failed.", id);
    }
    Notify();
}

// Releases the very bundle that it held, not just one of that name: others may hold another version.
Routine Load(AssetID id) {
    const SystemLanguage asked = wanted;
    const Ref<WaitLoadObject> load = AssetManager::LoadObject(id, TextAsset::StaticType());
    if (load->KeepWaiting()) co_await load;
    if (!load->error.empty()) Log().LogError(load->error);
    // If the language went from A to B during the load, asked is A and wanted is B: this text is
    // dropped, but its bundle is still released.
    if (asked == wanted) Use(id, load->GetObject<TextAsset>().Get());
    if (load->bundle) load->bundle->Release();
}

void LoadCatalog() {
    // Set before anything else, so that a load still running for another language finds itself
    // outdated.
    wanted = language;
    const auto* entry = I18N::Catalog ? I18N::Catalog->Find(language) : nullptr;
    if (entry && !entry->Asset.IsEmpty()) {
        Scheduler::RunRoutine(Load(entry->Asset));
        return;
    }
    if (!I18N::Catalog)
        Log().LogError("Can not find i18n catalog.");
    else if (!entry)
        Log().LogError("Can not find the language {0} in catalog table.", language);
    else
        catalog.reset(); // the language in which the texts are written
    Notify();
}

// Reads within the call what is on this device.
bool LoadCatalogHere() {
    const auto* entry = I18N::Catalog->Find(language);
    if (!entry || entry->Asset.IsEmpty()) return false;
    const AssetID id = entry->Asset;
    const Ref<AssetBundle> bundle = AssetManager::LoadBundleLocal(id.bundleName);
    if (!bundle) return false;
    wanted = language;
    Use(id, bundle->LoadAsset<TextAsset>(id.assetName).Get());
    AssetManager::UnloadAsseBundle(id.bundleName);
    return true;
}

} // namespace

SystemLanguage I18N::GetLanguage() {
    if (language == SystemLanguage::Unknown) language = Application::GetSystemLanguage();
    return language;
}

void I18N::SetLanguage(SystemLanguage value) {
    // Compares with wanted, not with language: after Forget the same language can be set again and
    // loads its catalog.
    if (value == wanted) return;
    language = value;
    LoadCatalog();
}

I18N::LanguageListeners::Handle I18N::ListenLanguageChanged(std::function<void()> task) { return listeners.Add(std::move(task)); }
int I18N::GetChangeCount() { return changes; }

void I18N::Begin() {
    Catalog = Cast<I18NCatalog>(Resources::Load("I18NCatalog", I18NCatalog::StaticType()).Get());
    if (!Catalog) return;
    // The order of choice is the language set so far, then the device's, then the first entry of
    // the table.
    if (!Catalog->Find(GetLanguage())) language = Application::GetSystemLanguage(); // the scripts before a restart had others
    if (!Catalog->Find(language) && !Catalog->entries.empty()) language = Catalog->entries[0].Language;
    if (!LoadCatalogHere()) LoadCatalog(); // the first script finds its words
}

void I18N::Forget() {
    wanted = SystemLanguage::Unknown; // what is on its way comes too late
    catalog.reset();
    Catalog = nullptr;
    listeners.Clear();
}

std::string I18N::Translate(std::string_view context, std::string_view text) {
    return catalog ? catalog->Text(context, text) : std::string(text);
}

// Without a catalog the singular comes back for any n, for 5 as well as for 1.
std::string I18N::Translate(std::string_view context, std::string_view text, std::string_view pluralText, int64_t n) {
    return catalog ? catalog->Plural(context, text, pluralText, n) : std::string(text);
}

} // namespace Kestrom
