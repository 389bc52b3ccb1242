#pragma once
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/drawing/Picture.h"
#include "engine/drawing/SpriteAtlas.h"

namespace Engine {

/// The sprites of whole folders. At first only their names are known; a picture is read when somebody wants it, better
/// ahead and in the background, and its page goes when nobody has wanted anything on it for a while.
///
/// Pictures are SVG or PNG files; the name is the path below the folder without the ending ("icons/flame"). Vector
/// pictures are drawn at the density of the screen, so that they are sharp on every one.
class SpriteLibrary {
public:
    SpriteLibrary() = default;
    ~SpriteLibrary();
    SpriteLibrary(const SpriteLibrary&) = delete;
    SpriteLibrary& operator=(const SpriteLibrary&) = delete;

    /// Of two pictures of one name the one from the later folder counts.
    void AddFolder(const std::filesystem::path& folder);
    /// Pixels for one canvas unit. Counts for what is read from now on.
    void SetDensity(float density) { _density = density; }
    /// Keeps drawn vector pictures in this folder for the next run.
    void KeepDrawnIn(std::filesystem::path folder) { _drawnFolder = std::move(folder); }
    /// Hears why a picture cannot be read; once for each.
    std::function<void(const std::string& reason)> OnError;

    bool Has(std::string_view name) const { return _entries.find(name) != _entries.end(); }
    std::vector<std::string> Names() const;

    /// Reads the picture now if it has to. Null when there is none, or a broken one.
    SpriteRef Find(std::string_view name);
    /// Starts to read a picture in the background. True when there is nothing to wait for any more.
    bool Prepare(std::string_view name);
    /// Takes what the background has read; once a frame. Leaves the rest for the next one when it takes too long.
    void Advance();

    /// Drops the pages on which nobody has held a sprite since the last call.
    void ReleaseUnused() { _atlas.ReleaseUnused(); }
    size_t PageCount() const { return _atlas.PageCount(); }

private:
    struct Entry {
        std::filesystem::path File;
        bool IsBroken = false;
        bool IsComing = false;  // a thread reads it
    };
    struct Order {
        std::string Name;
        std::filesystem::path File, Drawn;
        float Density;
    };
    struct Delivery {
        std::string Name;
        Picture Content;
        std::string Error;
    };

    std::filesystem::path DrawnFileOf(const std::string& name) const;
    SpriteRef Take(const std::string& name, Entry& entry, const Picture& picture, const std::string& error);
    void ReadOrders();

    std::map<std::string, Entry, std::less<>> _entries;
    SpriteAtlas _atlas;
    float _density = 1;
    std::filesystem::path _drawnFolder;

    std::mutex _mutex;
    std::condition_variable _hasOrders;
    std::deque<Order> _orders;
    std::deque<Delivery> _deliveries;
    bool _isEnding = false;
    std::vector<std::thread> _readers;  // started with the first order
};

}  // namespace Engine
