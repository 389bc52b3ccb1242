/*
 * Loads a game-data document into fragments and hands them out by name. All four ways to start end
 * in InitializeCentralized, which creates the fragments from the registry in use, lets each read
 * the document and then connects them with each other. A failure is remembered rather than ending
 * the load, so the sound parts remain available although the result is false.
 */
#include "simulation/data/GameData.h"

#include <algorithm>

namespace Ostrels {

using Common::JsonNode;
using SimKit::Log;

namespace {

// Null, and reported, when the text is no JSON.
SharedJson Parse(std::string_view text) {
    auto document = std::make_shared<JsonNode>();
    Common::JsonError error;
    if (JsonNode::TryParse(text, *document, &error)) return document;
    Log::Exception("Game data: " + error.ToString());
    return nullptr;
}

}  // namespace

bool GameData::Initialize(std::string_view text) {
    return InitializeCentralized(Parse(text));
}

bool GameData::Initialize(SharedJson document) {
    return InitializeCentralized(std::move(document));
}

// Parsing happens on the calling thread, so the text need not outlive this call.
std::future<bool> GameData::InitializeAsync(std::string_view text) {
    return InitializeAsync(Parse(text));
}

std::future<bool> GameData::InitializeAsync(SharedJson document) {
    // The worker uses this object through a bare pointer, so the object must outlive it. The
    // future's destructor waits for the worker: dropping the result makes the call block.
    return std::async(std::launch::async, [this, document = std::move(document)]() mutable {
        try {
            return InitializeCentralized(std::move(document));
        } catch (const std::exception& error) {
            Log::Exception(error.what());
            return false;
        }
    });
}

bool GameData::InitializeCentralized(SharedJson document) {
    bool failed = false;
    if (!document) {
        Log::Error("Failed to parse game data");
        // An empty document still lets the fragments be created and connected.
        document = std::make_shared<JsonNode>();
        failed = true;
    }
    _fragments.clear();
    const DataTypeClasses* classes = DataTypeClasses::Instance();
    if (!classes) {
        Log::Error("DataTypeClasses instance not initialized");
        return false;
    }
    _fragments = classes->CreateFragments();
    failed |= _fragments.empty();
    // Higher priorities come first; equal ones keep the order of registration because the sort is
    // stable.
    std::ranges::stable_sort(_fragments, std::ranges::greater(),
                             [](const auto& fragment) { return fragment->GetInitializationPriority(); });
    // The |= does not short-circuit, so each fragment is initialized even after another has
    // failed.
    for (const auto& fragment : _fragments) failed |= !fragment->Initialize(document);
    // A separate pass, because Connect may look up any other fragment, and all have read their
    // data by now.
    for (const auto& fragment : _fragments) fragment->Connect(*this);

    if (failed) {
        Log::Error("Error on Game Data Initialization");
        return false;
    }
    Log::Info("Game data initialized");
    return true;
}

const IGameDataFragment* GameData::GetDataFragment(std::string_view name) const {
    const auto found = std::ranges::find(_fragments, name, [](const auto& fragment) { return fragment->GetName(); });
    return found == _fragments.end() ? nullptr : found->get();
}

void GameData::Dispose() {
    for (const auto& fragment : _fragments) fragment->Dispose();
    _fragments.clear();
}

}  // namespace Ostrels
