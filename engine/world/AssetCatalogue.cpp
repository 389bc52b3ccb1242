/*
 * Finds assets by key and loads them, at once or as jobs spread over frames. AddFolder scans
 * content and reads its catalogue; Resolve turns a key into places, each a source index and an
 * address, by way of ids, labels and folders; LoadFrom loads a place or shares the copy still in
 * use. Load, LoadAll and the like only queue a job through Start, and Advance, to be called each
 * frame, runs the jobs and their callbacks. Templates and configurations are compiled from JSON
 * with this catalogue at hand, so one load can set off others.
 */
#include "engine/world/AssetCatalogue.h"

#include <algorithm>
#include <chrono>

#include "common/json/JsonFile.h"
#include "engine/drawing/Look.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteLibrary.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"
#include "engine/world/TemplateCompiler.h"

namespace Engine {

using Common::JsonNode;

namespace {

// Once this much time has passed since Advance began, no further job is run in that frame. A job
// that is already running is not cut short.
constexpr auto ShareOfFrame = std::chrono::milliseconds(4);
constexpr auto TimeBetweenReleases = std::chrono::seconds(15);

bool TryReadJson(const std::filesystem::path& file, JsonNode& document) {
    std::string problem;
    if (Common::TryReadJsonFile(file.string(), document, problem)) return true;
    Log::Error(problem, file.string());
    return false;
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole address comes back.
std::string LastPart(const std::string& address) {
    return address.substr(address.rfind('/') + 1);
}

/// "shop/*" stands for everything below it.
bool Covers(std::string_view pattern, std::string_view address) {
    return pattern.ends_with('*') ? address.starts_with(pattern.substr(0, pattern.size() - 1)) : address == pattern;
}

/// "icons/flame" for "icons/flame.png".
std::string WithoutEnding(const std::string& address) {
    const size_t dot = address.rfind('.');
    // A dot counts only in the last part and not as the very first character: "v1.2/flame" and
    // ".hidden" stay whole.
    const bool isEnding = dot != std::string::npos && dot > 0 && address.find('/', dot) == std::string::npos;
    return isEnding ? address.substr(0, dot) : address;
}

/// What the '*' of a pattern stands for; false when the text does not fit.
bool TryMatch(std::string_view pattern, std::string_view text, std::string_view& middle) {
    const size_t star = pattern.find('*');
    const std::string_view start = pattern.substr(0, star), end = pattern.substr(star + 1);
    // The length test keeps start and end from sharing characters: "ab*ba" must not fit "aba".
    if (text.size() < start.size() + end.size() || !text.starts_with(start) || !text.ends_with(end)) return false;
    middle = text.substr(start.size(), text.size() - start.size() - end.size());
    return true;
}

/// "shop/offer" for "template:shop/offer".
std::string_view WithoutKind(std::string_view key, std::string_view kind) {
    // Only the given kind is taken off. "sprite:flame" stays whole when asked about "template",
    // and so is not found among the templates.
    const bool hasKind = key.size() > kind.size() && key.starts_with(kind) && key[kind.size()] == ':';
    return hasKind ? key.substr(kind.size() + 1) : key;
}

void LogProblems(const std::vector<std::string>& problems, const std::string& context) {
    for (const std::string& problem : problems) Log::Error(problem, context);
}

}  // namespace

// --- Handles

void AssetHandle::OnComplete(std::function<void(const AssetHandle&)> callback) const {
    // A finished handle calls back right here, before this method returns; otherwise Advance does
    // it later. On an invalid handle the callback is dropped.
    if (!IsValid()) return;
    if (_work->IsDone) {
        callback(*this);
    } else {
        _work->Callbacks.push_back(std::move(callback));
    }
}

void AssetHandle::Release() {
    if (!_work) return;
    // Copies of a handle share one work, so this takes the assets and callbacks from all of them,
    // including the copy that waits in _jobs.
    _work->IsReleased = true;
    _work->Assets.clear();
    _work->Callbacks.clear();
    _work.reset();
}

// --- Where content comes from

AssetCatalogue::AssetCatalogue(const ClassTable& classes)
    : _classes(classes), _sprites(std::make_unique<SpriteLibrary>()) {
    _sprites->OnError = [](const std::string& reason) { Log::Error(reason, "sprites"); };
    // Has to exist before the template source, which looks up its files through _templates.
    _templates = AddFileSource("templates", {".json"});
    AssetSource templates = MakeFileSource("template", typeid(Template), _templates,
                                           [this](const std::string& address) { return LoadTemplate(address); });
    templates.Prepare = [this](const std::string& address) {
        // A fresh set for each request: it only keeps one walk from entering the same template
        // twice.
        std::set<std::string> seen;
        return PrepareTemplate(address, seen);
    };
    // Must stay the first source added: Resolve puts a picture that stands in for a template at
    // source 0.
    AddSource(std::move(templates));
    const auto configurations = AddFileSource("configurations", {".json"});
    // The type is void because each file names its own class; the real type is known only after
    // loading, and Find compares it then.
    AddSource(MakeFileSource("configuration", typeid(void), configurations,
                             [this, configurations](const std::string& address) {
                                 return LoadConfiguration(address, FileOf(*configurations, address));
                             }));
    AddFiles<TextAsset>("text", "texts", {".txt", ".json", ".csv"},
                        [](const std::filesystem::path& file) -> std::shared_ptr<const TextAsset> {
                            auto asset = std::make_shared<TextAsset>();
                            // A null result makes an AssetValue without data, which the look-ups
                            // pass over.
                            return TryReadFile(file, asset->Text) ? asset : nullptr;
                        });

    AddSource(MakeSpriteSource());

    // Lets "color:" followed by a palette name stand for that colour's hex text.
    AddSymbols("color", [](std::string_view name, JsonNode& value) {
        Color color;
        if (!Palette::TryFind(name, color)) return false;
        value = color.ToHex();
        return true;
    });
}

AssetCatalogue::~AssetCatalogue() = default;

void AssetCatalogue::FileSource::Scan(const std::filesystem::path& contentFolder) {
    const std::filesystem::path folder = contentFolder / Folder;
    std::error_code error;
    // A folder that does not exist sets the error, and the loop ends before its first step.
    // Content folders therefore need not have every subfolder.
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::filesystem::path& file = entry->path();
        if (std::find(Endings.begin(), Endings.end(), file.extension()) == Endings.end()) continue;
        // The relative path without its ending is the address: "shop/offer.json" becomes
        // "shop/offer". A file from a folder scanned later replaces an earlier one of the same
        // address.
        Files[file.lexically_relative(folder).replace_extension().generic_string()] = file;
    }
}

std::vector<std::string> AssetCatalogue::FileSource::Addresses() const {
    std::vector<std::string> addresses;
    for (const auto& [address, file] : Files) addresses.push_back(address);
    return addresses;
}

std::shared_ptr<AssetCatalogue::FileSource> AssetCatalogue::AddFileSource(std::string folder,
                                                                          std::vector<std::string> endings) {
    auto source = std::make_shared<FileSource>(FileSource{std::move(folder), std::move(endings), {}});
    // Folders added earlier are scanned now and later ones by AddFolder, so sources and folders
    // can be added in either order.
    for (const std::filesystem::path& known : _folders) source->Scan(known);
    _fileSources.push_back(source);
    return source;
}

void AssetCatalogue::AddFiles(std::string kind, std::string folder, std::vector<std::string> endings,
                              std::type_index type,
                              std::function<std::shared_ptr<const void>(const std::filesystem::path&)> read) {
    const auto files = AddFileSource(std::move(folder), std::move(endings));
    AddSource(MakeFileSource(std::move(kind), type, files,
                             [this, files, type, read = std::move(read)](const std::string& address) {
                                 return AssetValue{LastPart(address), address, type, read(FileOf(*files, address))};
                             }));
}

// The lambdas share the FileSource rather than copy its list, so files found by a later AddFolder
// are known at once. The empty last member means there is nothing to prepare, which Prepare counts
// as ready.
AssetSource AssetCatalogue::MakeFileSource(std::string kind, std::type_index type, std::shared_ptr<FileSource> files,
                                           std::function<AssetValue(const std::string&)> load) const {
    return {std::move(kind),
            type,
            [files](const std::string& address) { return files->Files.count(address) > 0; },
            [files] { return files->Addresses(); },
            std::move(load),
            {}};
}

std::filesystem::path AssetCatalogue::FileOf(const FileSource& source, const std::string& address) const {
    // The address must be known, as at() throws otherwise; callers take it from Has, List or a
    // look-up in Files.
    const std::filesystem::path& file = source.Files.at(address);
    if (!InternalIdTransform) return file;
    return InternalIdTransform({address, file.string()});
}

AssetSource AssetCatalogue::MakeSpriteSource() {
    return {"sprite",
            typeid(Sprite),
            [this](const std::string& address) { return _sprites->Has(address); },
            [this] { return _sprites->Names(); },
            [this](const std::string& address) {
                return AssetValue{LastPart(address), address, typeid(Sprite), _sprites->Find(address)};
            },
            [this](const std::string& address) { return _sprites->Prepare(address); }};
}

void AssetCatalogue::SetSpriteDensity(float density) {
    _spriteDensity = density;
    _sprites->SetDensity(density);
}

void AssetCatalogue::KeepDrawnSpritesIn(const std::filesystem::path& folder) {
    _sprites->KeepDrawnIn(folder);
}

void AssetCatalogue::ReleaseUnusedSprites() {
    _sprites->ReleaseUnused();
    // A release by hand also restarts the wait in Advance.
    _lastRelease = std::chrono::steady_clock::now();
}

// Walks all strings of a template and gets ready what they may refer to: a string that is a
// template's address is followed into that template, any other is tried as a sprite. Returns true
// when nothing is left to wait for. Text that names no sprite resolves to no places and so counts
// as ready, as does a template without readable text; its failure shows when it is loaded.
bool AssetCatalogue::PrepareTemplate(const std::string& address, std::set<std::string>& seen) {
    // A template already seen adds nothing, which ends circles. Its own state has been counted
    // where it was first met.
    const JsonNode* const text = seen.insert(address).second ? TemplateText(address) : nullptr;
    bool isReady = true;
    const auto visit = [&](const JsonNode& node, const auto& self) -> void {
        if (node.IsString()) {
            if (_templates->Files.contains(node.Text())) {
                // The &= evaluates its right side even when isReady is already false, so all
                // pictures are requested in one pass instead of one after another.
                isReady &= PrepareTemplate(node.Text(), seen);
            } else {
                // Takes the Completion that Prepare writes, so that the progress of the real
                // handle is not overwritten by that of a single string.
                AssetHandle::Work ignored;
                isReady &= Prepare(Resolve(node.Text(), typeid(Sprite)), ignored);
            }
        }
        for (const JsonNode& child : node.Children()) self(child, self);
    };
    if (text) visit(*text, visit);
    return isReady;
}

void AssetCatalogue::AddSource(AssetSource source) {
    _sources.push_back(std::move(source));
}

void AssetCatalogue::AddFolder(const std::filesystem::path& folder) {
    _folders.push_back(folder);
    for (const auto& source : _fileSources) source->Scan(folder);
    _sprites->AddFolder(folder / "sprites");
    // The new folder may replace a template or bring one where there was none, and the cache
    // remembers misses too. Assets still in use stay as they are, as LoadFrom keeps sharing them.
    _templateTexts.clear();
    const std::filesystem::path catalogue = folder / "catalogue.json";
    if (std::filesystem::exists(catalogue)) ReadCatalogueFile(catalogue);
}

void AssetCatalogue::ReadCatalogueFile(const std::filesystem::path& file) {
    JsonNode document;
    if (!TryReadJson(file, document)) return;
    const auto forEach = [&document](const char* key, const auto& read) {
        const JsonNode* members = document.Find(key);
        // Keys and children run in parallel, one child for each key. A section that the file lacks
        // is passed over.
        for (size_t i = 0; members && i < members->Keys().size(); ++i) read(members->Keys()[i], members->Children()[i]);
    };
    forEach("ids", [this](const std::string& id, const JsonNode& address) {
        // Ids with a '*' go to the patterns, so each key in _idPatterns has the star that TryMatch
        // needs. A later catalogue replaces an id of the same name.
        id.find('*') == std::string::npos ? _ids[id] = address.Text() : _idPatterns[id] = address.Text();
    });
    forEach("labels", [this](const std::string& label, const JsonNode& patterns) {
        // Labels grow: a second catalogue adds its patterns to those of the first.
        for (const JsonNode& pattern : patterns.Children()) _labels[label].push_back(pattern.Text());
    });
    forEach("names", [this](const std::string& kind, const JsonNode& names) {
        // Names of one kind are merged entry by entry, so a later catalogue can add to the list
        // without repeating it.
        JsonNode& known = _names.try_emplace(kind, JsonNode::Kind::Object).first->second;
        for (size_t i = 0; i < names.Keys().size(); ++i) known.Set(names.Keys()[i], names.Children()[i]);
    });
    if (const JsonNode* scenes = document.Find("scenes")) {
        for (const JsonNode& scene : scenes->Children()) _scenes.push_back(scene.Text());
    }
}

// --- Templates and configurations

const JsonNode* AssetCatalogue::TemplateText(const std::string& address) {
    const auto known = _templateTexts.find(address);
    // The entry may be null: a broken file is read and reported once, then stays a miss until
    // AddFolder clears the cache. The text belongs to the cache, so the pointer is good only until
    // then.
    if (known != _templateTexts.end()) return known->second.get();

    auto text = std::make_unique<JsonNode>();
    if (_templates->Files.contains(address)) {
        if (!TryReadJson(FileOf(*_templates, address), *text)) text.reset();
    } else if (Has(address, typeid(Sprite))) {
        // A sprite without a template file gets one made up on the spot: an object stretched over
        // its parent that shows the sprite.
        text->Add("rect", "stretch");
        text->Add("sprite", address);
    } else {
        text.reset();
    }
    return _templateTexts.emplace(address, std::move(text)).first->second.get();
}

AssetValue AssetCatalogue::LoadTemplate(const std::string& address) {
    const JsonNode* text = TemplateText(address);
    if (!text) return {};
    std::vector<std::string> problems;
    const auto made = CompileTemplate(address, *text, *this, problems);
    const auto file = _templates->Files.find(address);
    // Problems are reported but do not hold back what the compiler made. Made-up templates have no
    // file, so they are reported by address.
    LogProblems(problems, file == _templates->Files.end() ? address : file->second.string());
    return {LastPart(address), address, typeid(Template), made};
}

// The result is not kept in the catalogue: no key leads to it, and parsing the same text again
// makes another template.
std::shared_ptr<const Template> AssetCatalogue::ParseTemplate(const std::string& name, std::string_view json) {
    JsonNode text;
    Common::JsonError error;
    if (!JsonNode::TryParse(json, text, &error)) {
        Log::Error(error.ToString(), name);
        return nullptr;
    }
    std::vector<std::string> problems;
    const auto made = CompileTemplate(name, text, *this, problems);
    LogProblems(problems, name);
    return made;
}

AssetValue AssetCatalogue::LoadConfiguration(const std::string& address, const std::filesystem::path& file) {
    JsonNode document;
    if (!TryReadJson(file, document)) return {};
    const std::string name = document.GetText("class");
    const ClassInfo* info = _classes.Find(name);
    // The class must be known and also be able to make a record; other classes cannot be
    // configurations.
    if (!info || !info->MakeRecord) {
        Log::Error("There is no configuration class \"" + name + "\"", file.string());
        return {};
    }
    // Taken out so that only the fields of the record are left for CompileRecord.
    document.Remove("class");
    const std::shared_ptr<void> record = info->MakeRecord();
    std::vector<std::string> problems;
    const bool isGood = CompileRecord(*info, document, *this, record.get(), problems);
    LogProblems(problems, file.string());
    // A record with faulty fields is dropped as a whole, so users get either a complete
    // configuration or none.
    return {LastPart(address), address, info->Type, isGood ? record : nullptr};
}

// --- Look-up

std::string AssetCatalogue::AddressOf(std::string_view key) const {
    if (const auto id = _ids.find(std::string(key)); id != _ids.end()) return id->second;
    std::string_view middle;
    for (const auto& [pattern, address] : _idPatterns) {
        if (!TryMatch(pattern, key, middle)) continue;
        const size_t star = address.find('*');
        return star == std::string::npos ? address : std::string(address).replace(star, 1, middle);
    }
    return std::string(key);
}

std::vector<AssetCatalogue::Place> AssetCatalogue::Resolve(std::string_view key, std::type_index type) const {
    std::vector<Place> places;
    for (size_t i = 0; i < _sources.size(); ++i) {
        const AssetSource& source = _sources[i];
        // Void on either side fits everything.
        if (type != typeid(void) && source.Type != typeid(void) && source.Type != type) continue;
        const std::string_view name = WithoutKind(key, source.Kind);
        const std::string target = AddressOf(name);
        // An id may lead to an address with a kind, such as "sprite:icons/flame"; only the source
        // of that kind takes it off and finds the rest.
        std::string address(WithoutKind(target, source.Kind));
        // The ending goes only when the full address is unknown, so an address that really
        // contains a dot is found first.
        if (!source.Has(address)) address = WithoutEnding(address);
        if (source.Has(address)) places.push_back({i, address});
        const auto label = _labels.find(name);
        const bool isFolder = name.ends_with("/*");
        if (label == _labels.end() && !isFolder) continue;
        const std::vector<std::string> patterns = isFolder ? std::vector{std::string(name)} : label->second;
        for (std::string& listed : source.List()) {
            const auto covers = [&listed](const std::string& pattern) { return Covers(pattern, listed); };
            // The address was already added above and must not appear twice.
            if (listed != address && std::any_of(patterns.begin(), patterns.end(), covers)) {
                places.push_back({i, std::move(listed)});
            }
        }
    }
    // A picture alone is enough where a template is asked for.
    constexpr std::string_view kind = "template";
    const std::string target = AddressOf(key);
    const std::string_view picture = WithoutKind(target, kind);
    // When no type is asked for, a "template:" that was taken off shows that a template is wanted.
    const bool wantsTemplate = type == typeid(Template) || (type == typeid(void) && picture != target);
    if (places.empty() && wantsTemplate && Has(picture, typeid(Sprite))) {
        // Source 0 holds the templates. Its loader gets the sprite's address, for which
        // TemplateText makes up a template.
        places.push_back({0, Resolve(picture, typeid(Sprite)).front().Address});
    }
    return places;
}

AssetValue AssetCatalogue::LoadFrom(const Place& place) {
    Loaded& loaded = _loaded[place];
    // The catalogue does not keep assets alive: the entry gives out the same data as long as
    // someone holds it, and otherwise the place is loaded again.
    if (std::shared_ptr<const void> data = loaded.Data.lock()) {
        return {LastPart(place.Address), place.Address, loaded.Type, std::move(data)};
    }
    // _loading is the stack of loads in progress. If template A needs B and B needs A, the second
    // request for A finds it here and gets an empty value instead of recursing without end.
    if (std::find(_loading.begin(), _loading.end(), place) != _loading.end()) {
        Log::Error("It refers to itself through what it refers to", place.Address);
        return {};
    }
    _loading.push_back(place);
    AssetValue value;
    Guarded([&] { value = _sources[place.Source].Load(place.Address); }, [&place] { return place.Address; });
    // An entry left behind would make each later load of this place look like a circle.
    _loading.pop_back();
    // A failed load leaves no data here, so the next request tries again.
    loaded = {value.Type, value.Data};
    return value;
}

AssetValue AssetCatalogue::Find(std::string_view key, std::type_index type) {
    for (const Place& place : Resolve(key, type)) {
        AssetValue value = LoadFrom(place);
        // Places that fail to load or turn out to be of another type are passed over, and the next
        // one gets its chance.
        if (value && (type == typeid(void) || value.Type == type)) return value;
    }
    return {};
}

std::vector<AssetValue> AssetCatalogue::FindAll(std::string_view kind) {
    std::vector<AssetValue> values;
    for (size_t i = 0; i < _sources.size(); ++i) {
        if (_sources[i].Kind != kind) continue;
        for (const std::string& address : _sources[i].List()) {
            if (AssetValue value = LoadFrom({i, address})) values.push_back(std::move(value));
        }
    }
    return values;
}

// Goes by the type given to the source, without loading. Configurations are registered as void, so
// they are not listed under their own classes.
std::vector<std::string> AssetCatalogue::List(std::type_index type) const {
    std::vector<std::string> addresses;
    for (const AssetSource& source : _sources) {
        if (source.Type != type) continue;
        for (std::string& address : source.List()) addresses.push_back(std::move(address));
    }
    std::sort(addresses.begin(), addresses.end());
    return addresses;
}

// --- Work for later frames

AssetHandle AssetCatalogue::Start(Job job) {
    AssetHandle handle;
    handle._work = std::make_shared<AssetHandle::Work>();
    // Nothing runs yet: the job waits for Advance, which leaves the caller time to attach
    // callbacks. The queued handle shares its work with the returned one.
    _jobs.emplace_back(handle, std::move(job));
    return handle;
}

void AssetCatalogue::Advance() {
    const auto begin = std::chrono::steady_clock::now();
    // Comes before the jobs, so that a job waiting for sprites can already find them ready in this
    // frame.
    _sprites->Advance();
    if (begin - _lastRelease > TimeBetweenReleases) ReleaseUnusedSprites();
    // What a callback starts waits for the next frame, so that every handle is seen unfinished at first.
    std::vector<std::pair<AssetHandle, Job>> later;
    for (auto& [handle, job] : std::exchange(_jobs, {})) {
        // A handle released while waiting takes its job with it.
        if (!handle.IsValid()) continue;
        const std::shared_ptr<AssetHandle::Work> work = handle._work;
        // At first this says whether there is time left; the job then overwrites it with whether
        // it has finished. A job that throws leaves it true, and so ends instead of being tried
        // again each frame.
        bool isDone = std::chrono::steady_clock::now() - begin < ShareOfFrame;
        if (isDone) {
            work->Succeeded = true;
            // The right side of &= runs first, so a job that sets Succeeded to false itself keeps
            // that result.
            work->Succeeded &= Guarded([&] { isDone = job(*work); }, [] { return std::string("assets"); });
        }
        if (!isDone) {
            later.emplace_back(handle, std::move(job));
            continue;
        }
        // Set before the callbacks: one that calls OnComplete on the same handle is then answered
        // at once instead of being added to a list that has already been taken.
        work->IsDone = true;
        for (const auto& callback : std::exchange(work->Callbacks, {})) {
            Guarded([&] { callback(handle); }, [] { return std::string("assets"); });
        }
    }
    // Unfinished jobs go in front of those that callbacks have just started, which keeps the order
    // of the requests.
    _jobs.insert(_jobs.begin(), std::make_move_iterator(later.begin()), std::make_move_iterator(later.end()));
}

// Asks each place to get ready, also after one was not, so that all of them progress side by side.
// With 3 of 4 ready, Completion is 0.75. No places count as ready, so a job for an unknown key
// ends with a failure instead of waiting for good.
bool AssetCatalogue::Prepare(const std::vector<Place>& places, AssetHandle::Work& work) {
    size_t ready = 0;
    for (const Place& place : places) {
        const auto& prepare = _sources[place.Source].Prepare;
        ready += !prepare || prepare(place.Address);
    }
    work.Completion = places.empty() ? 1 : static_cast<float>(ready) / static_cast<float>(places.size());
    return ready == places.size();
}

AssetHandle AssetCatalogue::Initialise() {
    return Start([](AssetHandle::Work&) { return true; });
}

AssetHandle AssetCatalogue::Locate(std::string_view key, std::type_index type) {
    // The key is copied because the job runs in a later frame, when the text behind the view may
    // be gone. Finding no address is still a success, with an empty list.
    return Start([this, key = std::string(key), type](AssetHandle::Work& work) {
        for (Place& place : Resolve(key, type)) work.Addresses.push_back(std::move(place.Address));
        return true;
    });
}

AssetHandle AssetCatalogue::Load(std::string_view key, std::type_index type) {
    return Start([this, key = std::string(key), type](AssetHandle::Work& work) {
        // Returning false has Advance call the job again in the next frame. The key is resolved
        // anew each time, so content added meanwhile is taken into account.
        if (!Prepare(Resolve(key, type), work)) return false;
        if (AssetValue value = Find(key, type)) work.Assets.push_back(std::move(value));
        work.Succeeded = !work.Assets.empty();
        return true;
    });
}

AssetHandle AssetCatalogue::LoadAll(std::string_view label, std::type_index type) {
    return Start([this, label = std::string(label), type](AssetHandle::Work& work) {
        const std::vector<Place> places = Resolve(label, type);
        if (!Prepare(places, work)) return false;
        for (const Place& place : places) {
            AssetValue value = LoadFrom(place);
            // Assets that fail or have another type are left out; the handle fails only when none
            // is left.
            if (value && (type == typeid(void) || value.Type == type)) work.Assets.push_back(std::move(value));
        }
        work.Succeeded = !work.Assets.empty();
        return true;
    });
}

AssetHandle AssetCatalogue::CheckForUpdates() {
    // There is no remote catalogue to ask, so this only finishes in a later Advance, like the
    // other requests.
    return Start([](AssetHandle::Work&) { return true; });
}

AssetHandle AssetCatalogue::UpdateCatalogues() {
    return Start([](AssetHandle::Work&) { return true; });
}

AssetHandle AssetCatalogue::DownloadSize(std::string_view) {
    return Start([](AssetHandle::Work& work) {
        // All content is read from local folders, so there is nothing left to fetch.
        work.Bytes = 0;
        return true;
    });
}

AssetHandle AssetCatalogue::Download(std::string_view) {
    return Start([](AssetHandle::Work&) { return true; });
}

// --- Symbols

void AssetCatalogue::AddSymbols(std::string kind, SymbolReader reader) {
    // A second reader for the same kind replaces the first.
    _symbols[std::move(kind)] = std::move(reader);
}

// Reads "kind:name". NoSymbol means the text is to be taken as it stands, while Unknown means that
// the kind exists but has no such name, which a caller can report.
AssetCatalogue::SymbolResult AssetCatalogue::ReadSymbol(std::string_view text, JsonNode& value) const {
    const size_t colon = text.find(':');
    // A space anywhere marks ordinary text, such as "Note: closed today".
    if (colon == std::string_view::npos || text.find(' ') != std::string_view::npos) return SymbolResult::NoSymbol;
    const std::string_view kind = text.substr(0, colon), name = text.substr(colon + 1);
    const auto listed = _names.find(kind);
    const auto reader = _symbols.find(kind);
    if (listed == _names.end() && reader == _symbols.end()) return SymbolResult::NoSymbol;
    if (listed != _names.end()) {
        // Names from catalogues go before the reader, so content can override a colour of the
        // palette.
        if (const JsonNode* found = listed->second.Find(name)) {
            value = *found;
            return SymbolResult::Found;
        }
    }
    return reader != _symbols.end() && reader->second(name, value) ? SymbolResult::Found : SymbolResult::Unknown;
}

}  // namespace Engine
