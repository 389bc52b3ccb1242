#include "client/GameCore.h"
#include "client/api/AnswerRecord.h"
#include "client/api/sources/SocketModule.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/services/backend/TessikModule.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

TEST_F(GameStartTest, TheMenuTakesInGiftsAndNoticesALostSignIn) {
    const Online::Tokens tokens = Server.Game()->SignIn("Ada");
    World->ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, tokens.Access);
    World->ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, tokens.Refresh);
    Start();
    ASSERT_TRUE(OpensNode("scenes/Menu"));
    ASSERT_TRUE(RunUntil([] { return GameCore::Socket()->Connected(); }));

    const auto coins = [] { return GameCore::User()->Items().GetTotalItemQuantity("coins"); };
    const int64_t before = coins();
    const auto ask = [](int count) {
        TessikModule::Instance()->PostAsync<ResponseHandle>("/dev/generate-item",
                                                            MakeObject({{"key", "coins"}, {"qty", count}}), false, 0);
    };
    ask(7);
    EXPECT_TRUE(RunUntil([&] { return coins() == before + 7; }));

    const auto told = [&] {
        const Engine::SceneObject* message = World->Find("message/box/panel/message");
        return message ? message->Get<Engine::Text>()->GetText() : "";
    };
    for (const int status : {400, 401}) {
        Server.Faults().Set("POST /api/dev/generate-item", {.Status = status, .Times = 1});
        ask(1);
        World->RunFrames(30);
    }
    EXPECT_TRUE(RunUntil([&] { return told() == "Your sign-in has run out. The game starts anew."; })) << told();
}

}  // namespace
}  // namespace Ostrels
