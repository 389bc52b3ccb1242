#include "simulation/kit/Frame.h"

#include <stdexcept>

#include "simulation/kit/Log.h"

namespace SimKit {

MatchContext::MatchContext(const ComponentRegistry& registry, std::vector<std::unique_ptr<System>> systems)
    : Registry(registry), Systems(std::move(systems)), PlayerDataSignal(Systems), _removalReactions(registry.Count()) {
    for (size_t i = 0; i < Systems.size(); ++i) {
        Systems[i]->Index = static_cast<int>(i);
        for (int type = 0; type < registry.Count(); ++type)
            if (void* reaction = registry.Types()[type].ReactionOf(*Systems[i]))
                _removalReactions[type].push_back({static_cast<int>(i), reaction});
    }
}

std::unique_ptr<Frame> MatchContext::CreateFrame() {
    return std::make_unique<Frame>(*this);
}

std::shared_ptr<Asset> MatchContext::CreateAsset(std::string_view) const {
    return nullptr;
}

Frame::Frame(MatchContext& context) : FrameHeap(sizeof(FrameHeader)), _context(context) {
    Start();
    FrameGlobals& globals = Header().Globals;
    globals.DeltaTime = context.DeltaTime;
    globals.Map = context.Map;
    globals.Random.State = static_cast<uint32_t>(context.Seed);
    for (const auto& system : context.Systems) globals.Systems.Set(system->Index);
}

Frame::~Frame() {
    DropEvents();
}

void Frame::Start() {
    Clear();
    Header().EntityCount = 1;
    _addedAssets = std::make_shared<AssetDatabase>(_context.InitialAssets->NextGuid());
}

void Frame::CopyFrom(const Frame& other) {
    FrameMemory::CopyFrom(other);
    _verified = other._verified;
    _addedAssets = other._addedAssets;
}

// --- Entities ---

EntityRef Frame::Create() {
    FrameHeader& header = Header();
    int32_t index = header.FreeEntity;
    if (index == 0) {
        if (header.EntityCount >= header.EntityCapacity) {
            const int32_t capacity = header.EntityCapacity == 0 ? 64 : header.EntityCapacity * 2;
            const uint32_t slots = Allocate(capacity * static_cast<uint32_t>(sizeof(EntitySlot)));
            if (header.Entities) {
                std::memcpy(At(slots), At(header.Entities), header.EntityCount * sizeof(EntitySlot));
                Free(header.Entities, header.EntityCapacity * static_cast<uint32_t>(sizeof(EntitySlot)));
            }
            header.Entities = slots;
            header.EntityCapacity = capacity;
        }
        index = header.EntityCount;
    }
    EntitySlot& slot = static_cast<EntitySlot*>(At(header.Entities))[index];
    if (slot.Components == 0)
        slot.Components = Allocate(_context.Registry.Count() * static_cast<uint32_t>(sizeof(uint32_t)));
    if (index == header.EntityCount) ++header.EntityCount;
    header.FreeEntity = slot.NextFree;
    slot.NextFree = InUse;
    if (slot.Version == 0) slot.Version = 1;
    return {index, slot.Version};
}

bool Frame::Exists(EntityRef entity) const {
    return Slot(entity) != nullptr;
}

bool Frame::Destroy(EntityRef entity) {
    EntitySlot* slot = Slot(entity);
    if (!slot || slot->NextFree == BeingDestroyed) return false;
    slot->NextFree = BeingDestroyed;
    for (int type = 0; type < _context.Registry.Count(); ++type) RemoveComponent(entity, type);
    slot = Slot(entity);  // the table moves when a reaction to a removal creates entities
    slot->Version = slot->Version == INT32_MAX ? 1 : slot->Version + 1;
    slot->NextFree = Header().FreeEntity;
    Header().FreeEntity = entity.Index;
    return true;
}

// --- Components ---

void* Frame::LinkComponent(EntityRef entity, EntitySlot& slot, int type) {
    const uint32_t offset = Allocate(sizeof(ComponentRecord) + _context.Registry.Types()[type].Size);
    ComponentList& list = Header().Lists[type];
    *RecordAt(offset) = {entity, 0, list.Tail};
    (list.Tail ? RecordAt(list.Tail)->Next : list.Head) = offset;
    list.Tail = offset;
    ++list.Count;
    static_cast<uint32_t*>(At(slot.Components))[type] = offset;
    return At(offset + sizeof(ComponentRecord));
}

void* Frame::AddComponent(EntityRef entity, int type, const void* value) {
    EntitySlot* slot = Slot(entity);
    if (!slot || slot->NextFree == BeingDestroyed) return nullptr;
    if (void* existing = Find(entity, type)) return existing;
    const ComponentType& info = _context.Registry.Types()[type];
    void* component = LinkComponent(entity, *slot, type);
    std::memcpy(component, value, info.Size);
    info.AllocatePointers(*this, component);
    return component;
}

bool Frame::RemoveComponent(EntityRef entity, int type) {
    void* component = Find(entity, type);
    if (!component) return false;
    // Taken from the entity first: a reaction may destroy the entity, or remove or add this type once more.
    const uint32_t offset = OffsetOf(component) - static_cast<uint32_t>(sizeof(ComponentRecord));
    static_cast<uint32_t*>(At(Slot(entity)->Components))[type] = 0;
    RecordAt(offset)->Owner = {};
    --Header().Lists[type].Count;

    const ComponentType& info = _context.Registry.Types()[type];
    for (const auto& reaction : _context._removalReactions[type])
        if (IsSystemEnabled(reaction.SystemIndex))
            Contain("Reacting to a removal: system", reaction.SystemIndex,
                    [&] { info.React(reaction.Target, *this, entity, component); });
    info.ClearPointers(*this, component);
    if (_walks > 0)
        _removed.push_back({type, offset});
    else
        Unlink(type, offset);
    return true;
}

void Frame::Unlink(int type, uint32_t offset) {
    ComponentList& list = Header().Lists[type];
    const ComponentRecord record = *RecordAt(offset);
    (record.Previous ? RecordAt(record.Previous)->Next : list.Head) = record.Next;
    (record.Next ? RecordAt(record.Next)->Previous : list.Tail) = record.Previous;
    Free(offset, sizeof(ComponentRecord) + _context.Registry.Types()[type].Size);
}

void Frame::EndWalk() {
    for (const Removed& removed : _removed) Unlink(removed.Type, removed.Offset);
    _removed.clear();
}

// --- Players, assets, systems, events ---

Input& Frame::GetPlayerInput(int player) const {
    if (!IsPlayer(player)) throw std::out_of_range("player");
    return Header().Globals.input[player];
}

void Frame::SetPlayerInput(int player, const Input& input) {
    GetPlayerInput(player) = input;
}

std::span<const uint8_t> Frame::GetPlayerData(int player) const {
    if (!IsPlayer(player)) return {};
    const List<uint8_t> data(const_cast<Frame&>(*this), Header().PlayerData[player].Offset);
    return {data.Data(), static_cast<size_t>(data.Count())};
}

void Frame::SetPlayerData(int player, std::span<const uint8_t> data) {
    ListPtr<uint8_t>& reference = Header().PlayerData[player];
    Free(reference);
    reference = AllocateList<uint8_t>(static_cast<int>(data.size()));
    const List<uint8_t> list = Resolve(reference);
    for (const uint8_t byte : data) list.Add(byte);
    _context.PlayerDataSignal.ForEachEnabled(*this, [&](IPlayerDataSignal& system) {
        Contain("Taking the data of player", player,
                [&] { system.OnPlayerDataSet(*this, PlayerRef::FromSlot(player)); });
    });
}

Asset* Frame::FindAsset(int64_t guid) const {
    if (Asset* asset = _context.InitialAssets->Find(guid)) return asset;
    if (Asset* asset = _addedAssets->Find(guid)) return asset;
    return _context.StaticAssets->Find(guid);
}

Asset* Frame::FindAssetByPath(std::string_view path) const {
    if (Asset* asset = _context.InitialAssets->FindByPath(path)) return asset;
    return _addedAssets->FindByPath(path);
}

void Frame::LogMissingAsset(int64_t guid) {
    Log::Error("Asset {0} not found", GuidToText(guid));
}

int64_t Frame::AddAsset(std::shared_ptr<Asset> asset) {
    if (_addedAssets.use_count() > 1) _addedAssets = std::make_shared<AssetDatabase>(*_addedAssets);
    return _addedAssets->Add(std::move(asset));
}

void Frame::SetSystemEnabled(int index, bool enabled) {
    BitSet1024& systems = Header().Globals.Systems;
    enabled ? systems.Set(index) : systems.Clear(index);
}

void Frame::RunSystems() {
    for (const auto& system : _context.Systems)
        if (IsSystemEnabled(system->Index)) Contain("System", system->Index, [&] { system->Update(*this); });
}

template <class Call>
void Frame::Contain(std::string_view what, int number, Call&& call) {
    try {
        call();
    } catch (const std::exception& error) {
        Log::Exception(Log::Format("{0} {1} failed in tick {2}: {3}", what, number, Number(), error.what()));
    }
}

void Frame::DropEvents() {
    for (Event* event : _events) _context.Events.GiveBack(event);
    _events.clear();
}

// --- The whole state ---

void Frame::Serialize(BitStream& stream) {
    if (stream.Reading()) {
        try {
            Read(stream);
        } catch (const std::bad_alloc&) {
            stream.Fail();
        }
        if (stream.Failed()) Start();
        return;
    }

    FrameSerializer s{stream, this};
    FrameHeader& header = Header();
    stream.Serialize(header.Number);
    SerializeValue(s, header.Globals);
    for (auto& data : header.PlayerData) SerializeValue(s, data);
    SerializeAssets(stream);

    stream.Serialize(header.EntityCount);
    stream.Serialize(header.FreeEntity);
    EntitySlot* slots = static_cast<EntitySlot*>(At(header.Entities));
    for (int i = 1; i < header.EntityCount; ++i) {
        stream.Serialize(slots[i].Version);
        stream.Serialize(slots[i].NextFree);
    }
    for (int type = 0; type < _context.Registry.Count(); ++type) {
        stream.Serialize(header.Lists[type].Count);
        for (uint32_t at = header.Lists[type].Head; at != 0; at = RecordAt(at)->Next) {
            if (!RecordAt(at)->Owner) continue;
            SerializeValue(s, RecordAt(at)->Owner);
            _context.Registry.Types()[type].Serialize(s, At(at + sizeof(ComponentRecord)));
        }
    }
}

void Frame::Read(BitStream& stream) {
    Start();
    FrameSerializer s{stream, this};
    stream.Serialize(Header().Number);
    SerializeValue(s, Header().Globals);
    for (auto& data : Header().PlayerData) SerializeValue(s, data);
    SerializeAssets(stream);

    int32_t count = 0, firstFree = 0;
    stream.Serialize(count);
    stream.Serialize(firstFree);
    if (stream.Failed() || count < 1 || (count - 1) * uint64_t{8} > stream.BytesLeft()) return stream.Fail();
    std::vector<EntitySlot> read(count);
    int unused = 0;
    for (int i = 1; i < count; ++i) {
        stream.Serialize(read[i].Version);
        stream.Serialize(read[i].NextFree);
        if (read[i].Version == 0 || read[i].NextFree < -1 || read[i].NextFree >= count) return stream.Fail();
        if (read[i].NextFree >= 0) ++unused;
        Create();
    }
    // The chain must run through every unused slot once, and through nothing else.
    for (int32_t at = firstFree; at != 0; at = read[at].NextFree)
        if (at < 0 || at >= count || read[at].NextFree < 0 || unused-- == 0) return stream.Fail();
    if (unused != 0) return stream.Fail();
    EntitySlot* slots = static_cast<EntitySlot*>(At(Header().Entities));
    for (int i = 1; i < count; ++i) {
        slots[i].Version = read[i].Version;
        slots[i].NextFree = read[i].NextFree;
    }
    Header().FreeEntity = firstFree;

    for (int type = 0; type < _context.Registry.Count(); ++type) {
        uint32_t components = 0;
        stream.Serialize(components);
        for (uint32_t i = 0; i < components && !stream.Failed(); ++i) {
            EntityRef owner;
            SerializeValue(s, owner);
            EntitySlot* slot = Slot(owner);
            if (!slot || Find(owner, type)) return stream.Fail();
            _context.Registry.Types()[type].Serialize(s, LinkComponent(owner, *slot, type));
        }
    }
}

void Frame::SerializeAssets(BitStream& stream) {
    uint32_t count = static_cast<uint32_t>(_addedAssets->All().size());
    stream.SerializeCount(count);
    for (uint32_t i = 0; i < count && !stream.Failed(); ++i) {
        std::string className, path;
        if (stream.Writing()) {
            className = _addedAssets->All()[i]->ClassName();
            path = _addedAssets->All()[i]->Path;
        }
        stream.Serialize(className);
        stream.Serialize(path);
        if (stream.Writing()) continue;
        std::shared_ptr<Asset> asset = _context.CreateAsset(className);
        if (!asset) return stream.Fail();
        asset->Path = path;
        if (AddAsset(std::move(asset)) == 0) return stream.Fail();
    }
}

uint64_t Frame::CalculateChecksum() {
    _checkedForm.Restart();
    Serialize(_checkedForm);
    return ChecksumOf(_checkedForm.Written());
}

uint64_t Frame::ChecksumOf(std::span<const uint8_t> bytes) {
    uint64_t hash = bytes.size();
    size_t at = 0;
    for (; at + 8 <= bytes.size(); at += 8) {
        uint64_t word;
        std::memcpy(&word, bytes.data() + at, 8);
        hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
        hash ^= hash >> 32;
    }
    for (; at < bytes.size(); ++at) hash = (hash ^ bytes[at]) * 0x100000001B3u;
    return hash ^ hash >> 29;
}

JsonNode Frame::Dump() {
    const Dumper dumper{this, {}};
    JsonNode dump;
    dump.Add("frame", Number());
    dump.Add("verified", JsonNode(_verified));
    dump.Add("globals", DumpValue(dumper, Global()));
    JsonNode& players = dump.Add("playerData", JsonNode(JsonNode::Kind::Array));
    for (const auto& data : Header().PlayerData) players.Append(DumpValue(dumper, data));
    JsonNode& entities = dump.Add("entities", JsonNode(JsonNode::Kind::Array));
    for (int32_t index = 1; index < Header().EntityCount; ++index) {
        const EntitySlot& slot = static_cast<EntitySlot*>(At(Header().Entities))[index];
        if (slot.NextFree >= 0) continue;
        const EntityRef entity{index, slot.Version};
        JsonNode& node = entities.Append(JsonNode(JsonNode::Kind::Object));
        node.Add("entity", DumpValue(dumper, entity));
        for (int type = 0; type < _context.Registry.Count(); ++type)
            if (const void* component = Find(entity, type))
                node.Add(_context.Registry.Types()[type].Name, _context.Registry.Types()[type].Dump(dumper, component));
    }
    return dump;
}

}  // namespace SimKit
