/*
 * Runs the content update at start-up as a chain of coroutines that wait frame by frame. Prepare
 * initialises the catalogue, CheckAndDownloadBundles takes in catalogue changes and then asks how
 * much is left to fetch, and Download runs when that is more than nothing. They share _isLoading,
 * which falls when nothing needs fetching or after a successful download, and _downloadProgress,
 * which Download writes and GetLoadingProgress turns into units of the bar.
 */
#include "framework/ui/loaders/AssetBundlesManager.h"

#include <algorithm>

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/build/BuildPipelinePath.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {
namespace {

/// Releases a load at the end of the block, however that comes.
class Releasing {
public:
    explicit Releasing(Engine::AssetHandle handle) : _handle(std::move(handle)) {}
    ~Releasing() { _handle.Release(); }
    // A copy would release the same load a second time, and while the first owner may still be
    // reading it.
    Releasing(const Releasing&) = delete;
    Releasing& operator=(const Releasing&) = delete;
    const Engine::AssetHandle* operator->() const { return &_handle; }
    const Engine::AssetHandle& operator*() const { return _handle; }

private:
    Engine::AssetHandle _handle;
};

Engine::Task<> WaitFor(const Engine::AssetHandle& started) {
    // The coroutine keeps a handle of its own, because a reference parameter isn't kept alive
    // while it is suspended. The wait also ends when the handle turns invalid, so callers look at
    // the outcome themselves.
    const Engine::AssetHandle handle = started;
    while (handle.IsValid() && !handle.IsDone()) co_await Core::World()->Tasks().NextFrame();
}

void SetMessage(const char* message) {
    if (LoadingScreenManager* screens = Core::LoadingScreen()) screens->SetMessage(message);
}

}  // namespace

std::vector<ModuleType> AssetBundlesManager::GetDependencies() {
    return {typeid(RemoteConfig)};
}

int32_t AssetBundlesManager::GetLoadingProgress() {
    // Stays at 0 up to a completion of 0.8. At 0.95 three quarters of the last stretch are done:
    // 30 * 0.75 = 22.5, cut to 22.
    return static_cast<int32_t>(30 * std::clamp((_downloadProgress - 0.8f) / 0.2f, 0.0f, 1.0f));
}

Engine::Task<> AssetBundlesManager::Prepare() {
    const Engine::AssetHandle initialisation = Core::World()->Assets().Initialise();
    co_await WaitFor(initialisation);
    if (!initialisation.IsValid()) co_return;
    if (!initialisation.Succeeded()) {
        Fail("The content catalogue could not be initialised");
        co_return;
    }
    Logger::Log("The content catalogue is initialised");
    co_await CheckAndDownloadBundles();
}

Engine::Task<> AssetBundlesManager::CheckAndDownloadBundles() {
    Engine::AssetCatalogue& assets = Core::World()->Assets();
    {
        const Releasing check(assets.CheckForUpdates());
        co_await WaitFor(*check);
        if (!check->Succeeded()) {
            Fail("The remote catalogue cannot be found, initialisation is aborted: " +
                 BuildPipelinePath::CustomRemoteLoadPath());
            co_return;
        }
        if (!check->Addresses().empty()) {
            Engine::Log::Info("Catalog update found");
            const Releasing update(assets.UpdateCatalogues());
            co_await WaitFor(*update);
            Engine::Log::Info("Catalog update finish");
        }
    }
    int64_t bytes = 0;
    {
        const Releasing size(assets.DownloadSize(BaseBuildPipelineSettings::RemoteLabel));
        co_await WaitFor(*size);
        // Copied out because the handle is released at the end of this block, before the download
        // starts.
        bytes = size->Bytes();
    }
    if (bytes > 0) {
        const float megabytes = static_cast<float>(bytes) / (1024 * 1024);
        Engine::Log::Info("Total Download Size: " + std::to_string(megabytes) + " MB");
        co_await Download();
        co_return;
    }
    _isLoading = false;
}

Engine::Task<> AssetBundlesManager::Download() {
    Engine::Log::Info("Downloading dependencies");
    bool hasSucceeded = false;
    {
        const Releasing download(Core::World()->Assets().Download(BaseBuildPipelineSettings::RemoteLabel));
        // Polls here rather than through WaitFor, since the completion has to be read in each
        // frame for the bar.
        while (!download->IsDone()) {
            _downloadProgress = download->Completion();
            SetMessage("Downloading");
            co_await Core::World()->Tasks().NextFrame();
        }
        hasSucceeded = download->Succeeded();
    }
    // Cleared before the result is looked at, so that the text doesn't stay behind after a failure
    // either.
    SetMessage("");
    if (!hasSucceeded) {
        Fail("The content could not be downloaded");
        co_return;
    }
    Engine::Log::Info("Download complete");
    co_await Core::World()->Tasks().NextFrame();
    _isLoading = false;
}

// Callers return right after this without clearing _isLoading, so IsModuleLoading goes on
// answering true.
void AssetBundlesManager::Fail(const std::string& reason) const {
    Engine::Log::Error(reason);
    if (App* app = Core::App()) {
        app->ShowErrorOnInitializationPopup("Failed to download content, please try again");
    }
}

}  // namespace Ostrels
