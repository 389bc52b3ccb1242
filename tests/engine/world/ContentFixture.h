// A world over a folder of content that the test writes.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"

namespace Engine {

// Gives each test an empty temporary folder, a world and a record of the log. A test first writes
// its files with Write and then calls Load, which hands the folder to the world's assets. The
// listener is subscribed before the world is made and dropped after the world is gone, so messages
// from the world's start and end are recorded too.
class ContentFixture : public testing::Test {
protected:
    ContentFixture() {
        std::string name = (std::filesystem::temp_directory_path() / "content-XXXXXX").string();
        // mkdtemp puts the real name in place of the X's, so it needs a buffer it may change.
        folder = mkdtemp(name.data());
        Log::SetEcho(false);
        listener = Log::Subscribe([this](const LogMessage& message) { messages.push_back(message); });
        world = std::make_unique<World>();
    }
    ~ContentFixture() override {
        world.reset();
        Log::Unsubscribe(listener);
        Log::SetEcho(true);
        std::filesystem::remove_all(folder);
    }

    void Write(const std::string& file, std::string_view text) { ASSERT_TRUE(TryWriteFile(folder / file, text)); }
    void Load() { world->Assets().AddFolder(folder); }
    std::string Messages() const {
        std::string text;
        for (const LogMessage& message : messages) text += message.Context + ": " + message.Text + "\n";
        return text;
    }

    std::filesystem::path folder;
    std::vector<LogMessage> messages;
    std::unique_ptr<World> world;

private:
    uint32_t listener;
};

}  // namespace Engine
