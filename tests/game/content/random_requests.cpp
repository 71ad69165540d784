// Random requests and cancellations, also inside callbacks, while the server sometimes fails.
#include <random>

#include "tests/game/content/asset_world.h"

namespace {

// The frame loop and OnArrival both call SendRequest, Cancel and ClearAll, so these may run nested
// while an outer SendRequest is still inside its call to the asset manager. The marks in Request
// tell an allowed image from a forbidden one.
class RandomAssetRequests : public AssetWorld {
protected:
    struct Request : Tracked {
        RandomAssetRequests* test = nullptr;
        std::string name;
        bool isSent = false, isCancelled = false;
        int imageCount = 0;
        void OnImage(bool isDefault, const std::string&, Ref<Texture> image) {
            test->OnArrival(*this, isDefault, image);
        }
        delegateImageLoading Callback() { return {this, &Request::OnImage}; }
    };

    int Pick(int limit) { return std::uniform_int_distribution(0, limit - 1)(m_random); }

    void SendRequest() {
        // The vector may grow in a nested SendRequest, but the request itself stays where it is,
        // so this reference and the callback's pointer remain valid.
        auto& request = *m_requests.emplace_back(std::make_unique<Request>());
        request.test = this;
        // Three times in four this gives a name like "b2^r1", otherwise one like "b2@top"; the
        // test adds bundles for both forms.
        request.name =
            "b" + std::to_string(Pick(BUNDLE_COUNT)) + (Pick(4) ? "^r" + std::to_string(Pick(RESOURCE_COUNT)) : "@top");
        // Shows afterwards whether a callback cleared everything meanwhile: with 3 before and 4
        // after, the request is not repeated and counts as cancelled.
        const int oldClearCount = m_clearCount;
        const SaveFlag flag = Pick(2) ? SaveFlag::Global : SaveFlag::Ingame;
        if (Pick(2))
            Assets().GetImage(request.name, request.Callback(), flag, QueltoAssetEnum::IconWeapon, Pick(2) == 1,
                              Pick(2) == 1);
        else
            Assets().LoadImage(request.name, flag, request.Callback(), Pick(2) == 1, Pick(2) == 1);
        if (request.imageCount == 0 && !request.isCancelled && oldClearCount == m_clearCount && Pick(4) == 0)
            Assets().LoadImage(request.name, flag, request.Callback());  // an equal request changes nothing
        request.isSent = true;
        request.isCancelled |= oldClearCount != m_clearCount;
    }
    void Cancel() {
        if (m_requests.empty()) return;
        Request& request = *m_requests[size_t(Pick(int(m_requests.size())))];
        request.isCancelled = true;  // no image may arrive from now on
        Assets().CancelReserve(request.name, request.Callback());
    }
    void ClearAll() {
        ++m_clearCount;
        // A request that has its image needs no mark, and one whose SendRequest is still running
        // is left to the comparison there.
        for (const auto& request : m_requests) request->isCancelled |= request->isSent && request->imageCount == 0;
        Assets().Clear();
    }
    void OnArrival(Request& request, bool isDefault, const Ref<Texture>& image) {
        EXPECT_FALSE(request.isCancelled) << request.name << " must not arrive after it was cancelled";
        // Placeholders are not counted, so a request that got only these still needs its real
        // image.
        if (!isDefault) {
            EXPECT_TRUE(image) << request.name;
            ++request.imageCount;
        }
        // Without this limit, requests sent from callbacks could keep the manager busy and
        // UntilLoaded might not finish.
        if (m_requests.size() > 2000) return;
        if (Pick(3) == 0) Cancel();
        if (Pick(3) == 0) SendRequest();
        if (Pick(40) == 0) ClearAll();
        if (Pick(20) == 0) Assets().ClearGlobalAssets();  // waiting requests are still served
    }

    static constexpr int BUNDLE_COUNT = 5, RESOURCE_COUNT = 4;
    // The frame loop and the callbacks draw from this one generator, so an added or removed Pick
    // changes all later choices of a seed.
    std::mt19937 m_random;
    // It is not reset between seeds, since only a change during one SendRequest matters.
    int m_clearCount = 0;
    std::vector<std::unique_ptr<Request>> m_requests;
};

TEST_F(RandomAssetRequests, AreServedOnceUnlessCancelled) {
    for (int i = 0; i < BUNDLE_COUNT; ++i) {
        std::vector<BundleResource> pictures;
        for (int k = 0; k < RESOURCE_COUNT; ++k) pictures.push_back(Picture("r" + std::to_string(k)));
        AddBundle("b" + std::to_string(i), pictures);
        AddBundle("b" + std::to_string(i) + "@top", {Picture("top")});
    }
    for (unsigned seed = 0; seed < 40; ++seed) {
        m_random.seed(seed);
        BundleStore::Clear();
        for (int frame = 0; frame < 60; ++frame) {
            if (Pick(2) == 0) SendRequest();
            if (Pick(4) == 0) Cancel();
            if (Pick(10) == 0) RefuseRequests(1);
            if (Pick(20) == 0) Assets().ClearIngameAssets();
            Step();
        }
        // Comes before the wait, so that no refusal set in the loop is left for the requests still
        // under way.
        RefuseRequests(0);
        ASSERT_TRUE(UntilLoaded()) << seed;
        for (const auto& request : m_requests)
            ASSERT_TRUE(request->isCancelled || request->imageCount == 1)
                << request->name << " must arrive once instead of " << request->imageCount << " times with seed "
                << seed;
        m_requests.clear();
        Assets().Clear();
    }
}

}  // namespace
