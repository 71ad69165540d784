// Requests and withdrawals at every moment, also inside callbacks, while the server fails now and then.
#include <random>

#include "tests/game/content/asset_world.h"

namespace {

// A request may end in two ways: with one real image, or withdrawn or cleared, after which nothing
// may reach it. Arrive checks the second rule at each callback, and the test checks the first once
// all is quiet.
class AssetStorm : public AssetWorld {
protected:
    struct Request : Tracked {
        AssetStorm* storm = nullptr;
        std::string name;
        // isAsked is set only at the end of Ask. If ClearAll runs in a callback during that call,
        // it passes over the unfinished request and leaves the marking to Ask.
        bool isAsked = false, isOver = false;
        int arrivals = 0;
        void OnImage(bool isDefault, const std::string&, Ref<Texture> image) { storm->Arrive(*this, isDefault, image); }
        delegateImageLoading Callback() { return {this, &Request::OnImage}; }
    };

    // Gives 0 to below - 1, so Pick(4) == 0 holds about once in four calls; below must be at least
    // 1.
    int Pick(int below) { return std::uniform_int_distribution(0, below - 1)(m_random); }

    void Ask() {
        // Callbacks may append more requests while this reference is in use; the unique_ptr keeps
        // the object in place when the vector grows.
        auto& one = *m_requests.emplace_back(std::make_unique<Request>());
        one.storm = this;
        one.name = "b" + std::to_string(Pick(BUNDLES)) + (Pick(4) ? "^r" + std::to_string(Pick(RESOURCES)) : "@top");
        const int clears = m_clears;
        const SaveFlag flag = Pick(2) ? SaveFlag::Global : SaveFlag::Ingame;
        if (Pick(2))
            Assets().GetImage(one.name, one.Callback(), flag, QueltoAssetEnum::IconWeapon, Pick(2) == 1, Pick(2) == 1);
        else
            Assets().LoadImage(one.name, flag, one.Callback(), Pick(2) == 1, Pick(2) == 1);
        // Only a request that still waits is repeated, as a served one could get a second image
        // and fail the final count.
        if (one.arrivals == 0 && !one.isOver && clears == m_clears && Pick(4) == 0)  // again, which changes nothing
            Assets().LoadImage(one.name, flag, one.Callback());
        one.isAsked = true;
        one.isOver |= clears != m_clears;
    }
    void Withdraw() {
        if (m_requests.empty()) return;
        Request& one = *m_requests[size_t(Pick(int(m_requests.size())))];
        // Marked before the call, so that an image delivered during CancelReserve counts as an
        // error.
        one.isOver = true;  // some have their image already
        Assets().CancelReserve(one.name, one.Callback());
    }
    void ClearAll() {
        ++m_clears;
        for (const auto& one : m_requests) one->isOver |= one->isAsked && one->arrivals == 0;
        Assets().Clear();
    }
    void Arrive(Request& request, bool isDefault, const Ref<Texture>& image) {
        EXPECT_FALSE(request.isOver) << request.name << " came after it was withdrawn";
        if (!isDefault) {
            EXPECT_TRUE(image) << request.name;
            ++request.arrivals;
        }
        // Each arrival may ask for more images, so this bound lets the round come to rest: beyond
        // 2000 requests a callback only counts.
        if (m_requests.size() > 2000) return;
        if (Pick(3) == 0) Withdraw();
        if (Pick(3) == 0) Ask();
        if (Pick(40) == 0) ClearAll();
        if (Pick(20) == 0) Assets().ClearGlobalAssets();  // whoever waits still gets his
    }

    static constexpr int BUNDLES = 5, RESOURCES = 4;
    std::mt19937 m_random;
    int m_clears = 0;
    std::vector<std::unique_ptr<Request>> m_requests;
};

TEST_F(AssetStorm, EachRequestIsServedOnceUnlessItIsWithdrawn) {
    for (int i = 0; i < BUNDLES; ++i) {
        std::vector<BundleResource> pictures;
        for (int k = 0; k < RESOURCES; ++k) pictures.push_back(Picture("r" + std::to_string(k)));
        Offer("b" + std::to_string(i), pictures);
        Offer("b" + std::to_string(i) + "@top", {Picture("top")});
    }
    for (unsigned seed = 0; seed < 40; ++seed) {
        m_random.seed(seed);
        BundleStore::Clear();
        for (int frame = 0; frame < 60; ++frame) {
            if (Pick(2) == 0) Ask();
            if (Pick(4) == 0) Withdraw();
            if (Pick(10) == 0) Refuse(1);
            if (Pick(20) == 0) Assets().ClearIngameAssets();
            Step();
        }
        Refuse(0);
        ASSERT_TRUE(UntilQuiet()) << seed;
        // A request that is over passes with 0 or 1 arrivals; one that is not over fails at 0 and
        // at 2.
        for (const auto& one : m_requests)
            ASSERT_TRUE(one->isOver || one->arrivals == 1)
                << one->name << " came " << one->arrivals << " times with seed " << seed;
        m_requests.clear();
        Assets().Clear();
    }
}

}  // namespace
