// All content that can be loaded: templates, sprites, configurations, texts. Everything has an address; it may also
// have an id and labels.
#pragma once
#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "common/json/JsonNode.h"

namespace Engine {

class ClassTable;
class SpriteLibrary;
class Template;

/// Loaded content with its exact type. Whoever holds the pointer keeps it in memory.
struct AssetValue {
    /// The last part of the address.
    std::string Name;
    std::string Address;
    std::type_index Type = typeid(void);
    std::shared_ptr<const void> Data;

    explicit operator bool() const { return Data != nullptr; }
    /// Null when it is of another type.
    template <class T>
    std::shared_ptr<const T> As() const {
        return Type == typeid(T) ? std::static_pointer_cast<const T>(Data) : nullptr;
    }
};

/// A file of text as it is, for whoever wants to read it.
struct TextAsset {
    std::string Text;
};

/// A file of content before it is read.
struct AssetLocation {
    std::string Address;
    /// Where it lies.
    std::string InternalId;
};

/// Work of the catalogue that ends in a later frame. Copies share it. The content stays loaded until the work is
/// released and nobody else holds it; two loads of one asset are released on their own.
class AssetHandle {
public:
    AssetHandle() = default;

    /// False for an empty handle and after the release.
    bool IsValid() const { return _work && !_work->IsReleased; }
    bool IsDone() const { return IsValid() && _work->IsDone; }
    bool Succeeded() const { return IsDone() && _work->Succeeded; }
    /// 0 to 1.
    float Completion() const { return !IsValid() ? 0 : IsDone() ? 1 : _work->Completion; }

    /// The one asset, or the first of a label.
    AssetValue Result() const { return Succeeded() && !_work->Assets.empty() ? _work->Assets.front() : AssetValue(); }
    template <class T>
    std::shared_ptr<const T> Result() const {
        return Result().As<T>();
    }
    std::vector<AssetValue> Results() const { return Succeeded() ? _work->Assets : std::vector<AssetValue>(); }
    /// What a look-up found.
    std::vector<std::string> Addresses() const { return Succeeded() ? _work->Addresses : std::vector<std::string>(); }
    int64_t Bytes() const { return Succeeded() ? _work->Bytes : 0; }

    /// Calls back once, in a frame of the main thread; at once when the work is done already. Failures are told too.
    void OnComplete(std::function<void(const AssetHandle&)> callback) const;
    void Release();
    /// Calls nobody back any more; the work itself goes on.
    void ForgetListeners() const {
        if (_work) _work->Callbacks.clear();
    }

private:
    friend class AssetCatalogue;
    struct Work {
        bool IsDone = false, Succeeded = false, IsReleased = false;
        float Completion = 0;
        std::vector<AssetValue> Assets;
        std::vector<std::string> Addresses;
        int64_t Bytes = 0;
        std::vector<std::function<void(const AssetHandle&)>> Callbacks;
    };
    std::shared_ptr<Work> _work;
};

/// One kind of content. Its assets lie in one folder of each content folder, and an address is the path below that
/// folder without the ending; or they come from somewhere else, as sprites come out of an atlas.
struct AssetSource {
    /// "sprite" lets templates write "sprite:icons/flame" where they like to be clear.
    std::string Kind;
    /// What all of it is; typeid(void) when each asset has a type of its own.
    std::type_index Type = typeid(void);
    std::function<bool(const std::string& address)> Has;
    std::function<std::vector<std::string>()> List;
    /// Empty when it cannot be read; the source has logged why.
    std::function<AssetValue(const std::string& address)> Load;
    /// Optional: starts in the background what takes long. True once Load will be quick.
    std::function<bool(const std::string& address)> Prepare;
};

class AssetCatalogue {
public:
    explicit AssetCatalogue(const ClassTable& classes);
    ~AssetCatalogue();

    /// Adds a folder with "templates", "configurations", "texts" and whatever else has a source, and with an optional
    /// "catalogue.json": {"labels": {"remote": ["shop/*"]}, "ids": {"5f2c": "shop/offer"}, "scenes": ["Boot"],
    /// "names": {"tag": {"rewards": 12}}}. An id may hold a "*" that its address repeats: {"Emotes/*.prefab":
    /// "battle/emotes/*"}, and the address may name its kind. Of two files with one address the one from the later
    /// folder counts.
    void AddFolder(const std::filesystem::path& folder);
    void AddSource(AssetSource source);
    /// Tells where to read a file instead; the InternalId it is given leaves it there.
    std::function<std::string(const AssetLocation&)> InternalIdTransform;
    /// Pixels for one canvas unit in which the pictures below "sprites" are drawn. Set it before the first one is used.
    void SetSpriteDensity(float density);
    float SpriteDensity() const { return _spriteDensity; }
    /// Keeps drawn pictures in that folder, so that the next run need not draw them.
    void KeepDrawnSpritesIn(const std::filesystem::path& folder);
    /// Drops pictures that nobody uses. It happens by itself now and then; memory may be short earlier.
    void ReleaseUnusedSprites();
    /// A source of files with these endings; `read` gives the content or nothing.
    template <class T>
    void AddFiles(std::string kind, std::string folder, std::vector<std::string> endings,
                  std::function<std::shared_ptr<const T>(const std::filesystem::path& file)> read) {
        AddFiles(std::move(kind), std::move(folder), std::move(endings), typeid(T),
                 [read = std::move(read)](const std::filesystem::path& file) -> std::shared_ptr<const void> {
                     return read(file);
                 });
    }

    // Keys: an address, also with the ending of its file ("icons/flame.png"); an id; a label; or everything below a
    // folder ("icons/*").

    // --- At once: built-in resources, and all that templates refer to

    /// By address or id; null when there is none of that type or it is broken.
    template <class T>
    std::shared_ptr<const T> Find(std::string_view key) {
        return Find(key, typeid(T)).template As<T>();
    }
    AssetValue Find(std::string_view key, std::type_index type);
    /// Everything of one kind: "configuration", "text", "template" ...
    std::vector<AssetValue> FindAll(std::string_view kind);
    bool Has(std::string_view key, std::type_index type) const { return !Resolve(key, type).empty(); }
    /// All addresses of one type, sorted.
    std::vector<std::string> List(std::type_index type) const;
    /// An object that was authored in code: a template text read as if it were a file.
    std::shared_ptr<const Template> ParseTemplate(const std::string& name, std::string_view json);

    // --- Later, for content that may be far away or takes long. typeid(void) takes any type. Pictures, also those that
    // a template refers to, are drawn in the background.

    AssetHandle Initialise();
    /// The addresses that a key (address, id or label) stands for; an unknown key succeeds with none.
    AssetHandle Locate(std::string_view key, std::type_index type = typeid(void));
    AssetHandle Load(std::string_view key, std::type_index type = typeid(void));
    AssetHandle LoadAll(std::string_view label, std::type_index type = typeid(void));
    /// Catalogues with newer content, as addresses. All content of this build is installed with it, so there are none.
    AssetHandle CheckForUpdates();
    AssetHandle UpdateCatalogues();
    /// Bytes that the content of a label still has to fetch.
    AssetHandle DownloadSize(std::string_view label);
    AssetHandle Download(std::string_view label);

    // --- Names that templates write in place of numbers and colours: "tag:rewards", "color:Accent"

    using SymbolReader = std::function<bool(std::string_view name, Common::JsonNode& value)>;
    /// What a kind of symbol means where the catalogue files do not list it.
    void AddSymbols(std::string kind, SymbolReader reader);
    enum class SymbolResult { NoSymbol, Unknown, Found };
    SymbolResult ReadSymbol(std::string_view text, Common::JsonNode& value) const;

    const std::vector<std::string>& SceneList() const { return _scenes; }
    const ClassTable& Classes() const { return _classes; }
    /// The text of a template, for whoever builds on it; null when there is none.
    const Common::JsonNode* TemplateText(const std::string& address);

    /// Does waiting work; called once a frame. Stops early when it has used its share of the frame.
    void Advance();

private:
    struct FileSource {
        std::string Folder;
        std::vector<std::string> Endings;
        std::map<std::string, std::filesystem::path, std::less<>> Files;  // by address

        void Scan(const std::filesystem::path& contentFolder);
        std::vector<std::string> Addresses() const;
    };
    /// False: not yet; ask again in the next frame.
    using Job = std::function<bool(AssetHandle::Work&)>;

    void AddFiles(std::string kind, std::string folder, std::vector<std::string> endings, std::type_index type,
                  std::function<std::shared_ptr<const void>(const std::filesystem::path&)> read);
    std::shared_ptr<FileSource> AddFileSource(std::string folder, std::vector<std::string> endings);
    AssetSource MakeFileSource(std::string kind, std::type_index type, std::shared_ptr<FileSource> files,
                               std::function<AssetValue(const std::string&)> load) const;
    /// Where to read an asset from that the source has.
    std::filesystem::path FileOf(const FileSource& source, const std::string& address) const;
    AssetSource MakeSpriteSource();
    /// Has the pictures of a template and of those it uses drawn.
    bool PrepareTemplate(const std::string& address, std::set<std::string>& seen);
    AssetValue LoadTemplate(const std::string& address);
    AssetValue LoadConfiguration(const std::string& address, const std::filesystem::path& file);
    void ReadCatalogueFile(const std::filesystem::path& file);
    struct Place {
        size_t Source;
        std::string Address;
        auto operator<=>(const Place&) const = default;
    };
    /// What an id stands for; anything else stays as it is.
    std::string AddressOf(std::string_view key) const;
    /// Where the assets behind an address, id or label are.
    std::vector<Place> Resolve(std::string_view key, std::type_index type) const;
    AssetValue LoadFrom(const Place& place);
    /// Whether all of them can be read quickly now.
    bool Prepare(const std::vector<Place>& places, AssetHandle::Work& work);
    AssetHandle Start(Job job);

    const ClassTable& _classes;
    std::vector<std::filesystem::path> _folders;
    std::vector<AssetSource> _sources;
    std::unique_ptr<SpriteLibrary> _sprites;
    float _spriteDensity = 1;
    std::chrono::steady_clock::time_point _lastRelease;
    std::vector<std::shared_ptr<FileSource>> _fileSources;
    std::shared_ptr<FileSource> _templates;
    std::map<std::string, std::unique_ptr<Common::JsonNode>, std::less<>> _templateTexts;
    // What is in memory, by source and address; content that nobody holds any more has expired.
    struct Loaded {
        std::type_index Type = typeid(void);
        std::weak_ptr<const void> Data;
    };
    std::map<Place, Loaded> _loaded;
    std::vector<Place> _loading;  // each refers to the next
    std::unordered_map<std::string, std::string> _ids;
    std::map<std::string, std::string> _idPatterns;  // address by id, both with a "*"
    std::map<std::string, std::vector<std::string>, std::less<>> _labels;
    std::map<std::string, Common::JsonNode, std::less<>> _names;
    std::map<std::string, SymbolReader, std::less<>> _symbols;
    std::vector<std::string> _scenes;
    std::vector<std::pair<AssetHandle, Job>> _jobs;
};

}  // namespace Engine
