/*
 * Keeps the replaceable function that supplies the remote load path, and a wrapper that can be
 * called before it is set.
 */
#include "framework/core/build/BuildPipelinePath.h"

#include "framework/services/Logger.h"

namespace Ostrels::BuildPipelinePath {

std::function<std::string()> GetRemoteLoadPath;

std::string CustomRemoteLoadPath() {
    if (GetRemoteLoadPath) return GetRemoteLoadPath();
    Logger::LogError("The function GetRemoteLoadPath is null");
    return {};
}

}  // namespace Ostrels::BuildPipelinePath
