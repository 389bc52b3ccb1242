#pragma once
#include <atomic>
#include <cstdio>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "simulation/data/DataTypeClasses.h"
#include "simulation/data/JSONUtils.h"
#include "simulation/kit/Log.h"

namespace Ostrels {

class GameData;

// A value inside a document; keeps the whole document alive.
using SharedJson = std::shared_ptr<const Common::JsonNode>;

// One entry of the game data. A class of items reads its own keys in ItemDeserialize, is named by "type" where its
// fragment holds several classes, and must be listed in DataTypeClasses.cpp or AbilityClasses.cpp.
class GameDataFragmentItem {
public:
    virtual ~GameDataFragmentItem() = default;

    void Deserialize(SharedJson data);

    const std::string& Id() const { return _id; }
    bool Enabled() const { return _enabled; }
    // The item's own object as it was read; null before.
    const SharedJson& Data() const { return _data; }

protected:
    virtual void ItemDeserialize(const Common::JsonNode& data) = 0;

private:
    std::string _id;
    bool _enabled = true;
    SharedJson _data;
};

// One array of the game-data document.
class IGameDataFragment {
public:
    virtual ~IGameDataFragment() = default;

    virtual bool Initialized() const = 0;
    // The value that the fragment was read from; a null value when the document has none.
    virtual const SharedJson& FragmentData() const = 0;
    // Reads the fragment's part of the whole document. False when something unforeseen went wrong.
    virtual bool Initialize(const SharedJson& document) = 0;
    // The same on a worker. Until it is done nobody else may read the items.
    std::future<bool> InitializeAsync(SharedJson document) {
        return std::async(std::launch::async, [this, document = std::move(document)] { return Initialize(document); });
    }
    // A run under way ends without counting as initialised, and none begins any more.
    virtual void Dispose() = 0;
    // Once all fragments of a document have been read: what follows from several of them.
    virtual void Connect(const GameData&) {}
    // Replaces the items with those of an array.
    virtual void Deserialize(const SharedJson& data) = 0;
    virtual size_t Count() const = 0;
    // Higher values are initialised first.
    virtual int GetInitializationPriority() const { return 0; }
    virtual std::string_view GetName() const = 0;
};

template <class T>
class GameDataFragment : public IGameDataFragment {
public:
    using Item = T;

    bool Initialized() const final { return _initialized; }
    const SharedJson& FragmentData() const final { return _data; }
    bool Initialize(const SharedJson& document) final;
    void Dispose() override {
        _disposed = true;
        ++_run;
    }
    void Deserialize(const SharedJson& data) final;
    size_t Count() const final { return _items.size(); }
    std::string_view GetName() const final { return GetFragmentName(); }

    // In document order.
    const std::vector<std::unique_ptr<T>>& Items() const { return _items; }
    // Null when there is no such item.
    const T* Find(std::string_view id) const {
        const auto found = _itemsById.find(id);
        return found == _itemsById.end() ? nullptr : found->second;
    }
    bool TryGetItem(std::string_view id, const T*& item) const { return (item = Find(id)) != nullptr; }

protected:
    virtual std::string_view GetFragmentName() const = 0;
    virtual void AfterInitialize() {}

private:
    std::unique_ptr<GameDataFragmentItem> CreateItem(const Common::JsonNode& element, std::string& className) const;

    std::vector<std::unique_ptr<T>> _items;
    std::map<std::string_view, T*> _itemsById;
    SharedJson _data = std::make_shared<const Common::JsonNode>();
    std::atomic<bool> _initialized = false;
    std::atomic<bool> _disposed = false;
    std::atomic<uint32_t> _run = 0;  // a new run, or Dispose, supersedes the one before
};

template <class T>
bool GameDataFragment<T>::Initialize(const SharedJson& document) {
    _initialized = false;
    const uint32_t run = ++_run;
    if (_disposed) return true;
    bool succeeded = true;
    try {
        const Common::JsonNode* value = nullptr;
        if (JSONUtils::GetField(*document, value, GetFragmentName(), JSONFieldNotFound::LogWarning))
            Deserialize(SharedJson(document, value));
        else
            _data = std::make_shared<const Common::JsonNode>();
        AfterInitialize();
        if (_run != run) return true;
    } catch (const std::exception& error) {
        SimKit::Log::Exception(error.what());
        succeeded = false;
    }
    _initialized = true;
    return succeeded;
}

template <class T>
void GameDataFragment<T>::Deserialize(const SharedJson& data) {
    _data = data;
    _itemsById.clear();
    _items.clear();
    if (!data->IsArray()) {
        SimKit::Log::Error("Fragment data is not an array: " + std::string(GetFragmentName()));
        return;
    }
    _items.reserve(data->Count());
    for (const Common::JsonNode& element : data->Children()) {
        std::string id;
        JSONUtils::GetField(element, id, "id", JSONFieldNotFound::None);
        if (id.empty()) continue;
        std::string className;
        std::unique_ptr<GameDataFragmentItem> created = CreateItem(element, className);
        if (!created) continue;
        try {
            T* item = dynamic_cast<T*>(created.get());
            if (!item) throw std::runtime_error(className + " is no item of " + std::string(GetFragmentName()));
            created->Deserialize(SharedJson(data, &element));
            if (!_itemsById.try_emplace(item->Id(), item).second)
                throw std::runtime_error("An item with the id " + id + " is already there");
            created.release();
            _items.emplace_back(item);
        } catch (const std::exception& error) {
            SimKit::Log::Error("Error deserializing item of class  {0}", className);
            SimKit::Log::Exception(error.what());
        }
    }
}

template <class T>
std::unique_ptr<GameDataFragmentItem> GameDataFragment<T>::CreateItem(const Common::JsonNode& element,
                                                                      std::string& className) const {
    if constexpr (!std::is_abstract_v<T>) {
        className = ClassName<T>();
        return std::make_unique<T>();
    } else {
        if (!JSONUtils::GetField(element, className, "type", JSONFieldNotFound::LogError)) return nullptr;
        const DataTypeClasses* classes = DataTypeClasses::Instance();
        auto item = classes ? classes->CreateItem(className) : nullptr;
        if (!item) SimKit::Log::Warning("Class with type: " + className + " not found");
        return item;
    }
}

}  // namespace Ostrels
