// Work that belongs to an owner: one list for each phase, and an index by which all work of an owner can be stopped.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/core/objects/ContextObjects.h"
#include "framework/core/objects/UpdatableCollections.h"
#include "framework/core/objects/UpdateMode.h"

namespace Ostrels {

/// Who work belongs to: any object with virtual functions, told apart by identity, or a text. Never keeps it alive.
class WorkGroup {
public:
    WorkGroup() = default;
    WorkGroup(std::nullptr_t) {}
    WorkGroup(std::string text) : _text(std::move(text)) {}
    WorkGroup(const char* text) : _text(text) {}
    template <class T>
    requires std::is_polymorphic_v<T> WorkGroup(T* object) : _object(dynamic_cast<const IContextObject*>(object)) {
        _isContextObject = _object != nullptr;
        if (!_isContextObject) _object = dynamic_cast<const void*>(object);
    }

    /// Whether the end of the owner is announced.
    bool IsContextObject() const { return _isContextObject; }

    bool operator==(const WorkGroup& other) const { return _object == other._object && _text == other._text; }
    struct Hash {
        size_t operator()(const WorkGroup& group) const {
            return std::hash<const void*>()(group._object) ^ std::hash<std::string>()(group._text);
        }
    };

private:
    const void* _object = nullptr;
    bool _isContextObject = false;
    std::string _text;
};

/// Base of a list of work for one phase. Ids are never used again.
class SharedIdUpdatable {
public:
    uint64_t LastId = 0;
    Ostrels::UpdateMode UpdateMode = Ostrels::UpdateMode::Any;

    virtual ~SharedIdUpdatable() = default;
    void Init(Ostrels::UpdateMode mode) { UpdateMode = mode; }
    uint64_t GetId() { return LastId++; }
    virtual void Clear() = 0;
};

/// TRef is a value that names a piece of work and has Kill(); Hash hashes it.
template <class TList, class TRef, class Hash = std::hash<TRef>>
class UpdatableGroup {
public:
    void Init() {
        _referencesByGroup.clear();
        _groupsByReference.clear();
        for (size_t i = 0; i < 4; i++) {
            _lists[i] = std::make_unique<TList>();
            _lists[i]->Init(static_cast<UpdateMode>(i + 1));
        }
    }
    void Clear() {
        for (const auto& list : _lists) {
            if (list) list->Clear();
        }
        _referencesByGroup.clear();
        _groupsByReference.clear();
    }

    TList& Update() const { return *_lists[0]; }
    TList& FixedUpdate() const { return *_lists[1]; }
    TList& LateUpdate() const { return *_lists[2]; }
    TList& EndOfFrameUpdate() const { return *_lists[3]; }

    /// A reference stays recorded under its first group.
    void AddReferenceToGroup(const WorkGroup& group, const TRef& reference) {
        _referencesByGroup[group].Add(reference);
        _groupsByReference.emplace(reference, group);
    }
    void RemoveReferenceFromGroup(const TRef& reference) {
        const auto group = _groupsByReference.find(reference);
        if (group == _groupsByReference.end()) return;
        const auto references = _referencesByGroup.find(group->second);
        if (references != _referencesByGroup.end()) {
            references->second.Remove(reference);
            if (references->second.Count() == 0) _referencesByGroup.erase(references);
        }
        _groupsByReference.erase(group);
    }
    void KillReferencesFromGroup(const WorkGroup& group) {
        const auto references = _referencesByGroup.find(group);
        if (references == _referencesByGroup.end()) return;
        std::vector<TRef> copy;
        references->second.CopyTo(copy);
        for (TRef& reference : copy) reference.Kill();
    }

private:
    std::unique_ptr<TList> _lists[4];
    std::unordered_map<WorkGroup, OrderedSet<TRef, Hash>, WorkGroup::Hash> _referencesByGroup;
    std::unordered_map<TRef, WorkGroup, Hash> _groupsByReference;
};

}  // namespace Ostrels
