#include "client/Links.h"

#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "framework/services/backend/TessikModule.h"
#include "tests/client/state/PlayerApplication.h"

namespace Ostrels {
namespace {

TEST(LinkHelperTest, OnlyWholeWebAddressesAreLinks) {
    for (const char* good : {"https://example.com", "http://example.com/a?b=c#d", "HTTPS://example.com:8443/x"}) {
        EXPECT_TRUE(LinkHelper::IsLinkValid(good)) << good;
    }
    for (const char* bad : {"", "example.com", "ftp://example.com", "mailto:a@example.com", "ostrels://open",
                            "https://", "https:///path", "https://exam ple.com", "javascript://example.com"}) {
        EXPECT_FALSE(LinkHelper::IsLinkValid(bad)) << bad;
    }
}

class LinksTest : public PlayerTest {};

TEST_F(LinksTest, ButtonsOpenTheLinksOfTheGameData) {
    Start();
    ASSERT_TRUE(RunUntilStarted());
    World->Classes().Add<LinkButton>();
    World->Classes().Add<DeleteAccountButton>();
    std::string opened;
    World->Application.UrlOpener = [&opened](const std::string& url) {
        opened = url;
        return true;
    };
    GameCore::GetModule<TessikModule>()->SetAccessToken("secret");
    const auto urlOf = [this](const std::string& component) {
        const auto source = World->Assets().ParseTemplate("link", "{" + component + "}");
        return World->Instantiate(source)->Get<LinkButton>()->GetURL();
    };
    const std::string terms = urlOf(R"("LinkButton": {"_linkId": "terms"})");
    EXPECT_TRUE(LinkHelper::OpenLink(terms, LinkBehavior::None));
    EXPECT_EQ(opened, "");
    EXPECT_TRUE(LinkHelper::OpenLink(terms, LinkBehavior::OpenOnWebview));
    EXPECT_EQ(opened, terms);
    EXPECT_TRUE(urlOf(R"("DeleteAccountButton": {"_linkId": "delete_account"})").ends_with("?token=secret"));
    for (const char* other :
         {"https://example.com/?token=", "http://127.0.0.1:1/?token=", "http://127.0.0.1@example.com/"})
        EXPECT_EQ(LinkHelper::WithAccessToken(other), other) << "only the game's own services get the token";
    EXPECT_EQ(urlOf(R"("DeleteAccountButton": {"_linkId": "nowhere"})"), "") << "a token needs a page to go to";
    EXPECT_FALSE(LinkHelper::OpenLink("", LinkBehavior::OpenOnBrowser));
}

}  // namespace
}  // namespace Ostrels
