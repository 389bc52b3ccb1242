#pragma once
#include <string_view>
#include <vector>

#include "simulation/kit/Dump.h"
#include "simulation/kit/Fields.h"
#include "simulation/kit/System.h"

namespace SimKit {

class Frame;

// A system that releases what a component leaves behind. Called before the component's own collections are freed.
template <class T>
class ReactsToRemoved {
public:
    virtual ~ReactsToRemoved() = default;
    virtual void OnRemoved(Frame& frame, EntityRef entity, T& component) = 0;
};

struct ComponentType {
    std::string_view Name;
    uint32_t Size;
    void (*AllocatePointers)(FrameHeap& heap, void* component);
    void (*ClearPointers)(FrameHeap& heap, void* component);
    void (*Serialize)(FrameSerializer& s, void* component);
    JsonNode (*Dump)(const Dumper& dumper, const void* component);
    // The system's reaction to removals of this type, or null; and how to call it.
    void* (*ReactionOf)(System& system);
    void (*React)(void* reaction, Frame& frame, EntityRef entity, void* component);
};

// A component type belongs to one registry of the process. Its place there names it in frames.
template <class T>
struct ComponentIndex {
    static inline int Value = -1;
};

class ComponentRegistry {
public:
    static constexpr int MaxTypes = 96;

    template <class T>
    void Add(std::string_view name) {
        static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 8);
        ComponentIndex<T>::Value = static_cast<int>(_types.size());
        _types.push_back(ComponentType{
            .Name = name,
            .Size = sizeof(T),
            .AllocatePointers = [](FrameHeap& heap, void* c) { SimKit::AllocatePointers(heap, *static_cast<T*>(c)); },
            .ClearPointers = [](FrameHeap& heap, void* c) { SimKit::ClearPointers(heap, *static_cast<T*>(c)); },
            .Serialize = [](FrameSerializer& s, void* c) { SerializeValue(s, *static_cast<T*>(c)); },
            .Dump = [](const Dumper& dumper, const void* c) { return DumpValue(dumper, *static_cast<const T*>(c)); },
            .ReactionOf = [](System& system) -> void* { return dynamic_cast<ReactsToRemoved<T>*>(&system); },
            .React =
                [](void* reaction, Frame& frame, EntityRef entity, void* c) {
                    static_cast<ReactsToRemoved<T>*>(reaction)->OnRemoved(frame, entity, *static_cast<T*>(c));
                },
        });
    }

    const std::vector<ComponentType>& Types() const { return _types; }
    int Count() const { return static_cast<int>(_types.size()); }

private:
    std::vector<ComponentType> _types;
};

}  // namespace SimKit
