#pragma once
#include "client/GameCore.h"
#include "client/api/BackendService.h"
#include "client/state/user/User.h"
#include "client/state/user/UserMissions.h"

namespace Ostrels {

/// For what missions of the day ask for: their progress is loaded anew once the backend has counted it.
template <class T>
BackendService::Handle<T> CountsForMissions(BackendService::Handle<T> request) {
    request->OnComplete.Add([](const RequestHandle<T>&) {
        if (const User* const user = GameCore::User()) user->Missions().UpdateMissions();
    });
    return request;
}

}  // namespace Ostrels
