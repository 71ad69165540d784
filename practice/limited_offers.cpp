/*
 * Moves the dates inside two table texts so that their rows come round again. Both functions parse
 * a row only to read its dates, append the row's own text to the result, and then replace dates in
 * that copy, so the other columns keep their exact spelling. Rows that need no new date are copied
 * unchanged.
 */
#include "practice/limited_offers.h"

#include <algorithm>

#include "core/text.h"
#include "game/refdata/columns.h"
#include "game/refdata/rows.h"

namespace Practice {

// The duration must be above zero, because it is a divisor; LimitOffers skips other rows. With 72
// hours and a start 7 days ago, two periods have ended and the third ends on day 9.
static DateTime NextEnd(const CRefShopProduct_new& offer, DateTime now) {
    const int64_t duration = TimeSpan::OfSeconds(offer.ActivityDuration * 3600.0).ticks,
                  endedCount = std::max<int64_t>(0, (now - offer.StartTime).ticks / duration);
    return std::min(offer.EndTime, offer.StartTime + TimeSpan{(endedCount + 1) * duration});
}

DateTime LimitOffers(std::string& products, DateTime now) {
    DateTime firstEnd;
    std::string text;
    for (const std::string& row : Split(products, "##")) {
        CRefShopProduct_new offer;
        FillRow(TypeOf<CRefShopProduct_new>(), &offer, row, "RefShopProduct_new", 0);
        text += (text.empty() ? "" : "##") + row;
        if (offer.ActivityDuration <= 0 || offer.EndTime <= now) continue;
        const DateTime end = NextEnd(offer, now);
        const std::string endTime = offer.EndTime.ToText();  // the last date of the row
        // The backward search finds the date in the row just appended, not in an earlier one.
        text.replace(text.rfind(endTime), endTime.size(), end.ToText());
        if (!firstEnd.ticks || end < firstEnd) firstEnd = end;
    }
    products = std::move(text);
    return firstEnd;
}

void RepeatNews(std::string& news, DateTime now) {
    const int64_t cycle = TimeSpan::OfSeconds(NEWS_CYCLE_DAYS * 86400.0).ticks;
    std::string text;
    for (const std::string& row : Split(news, "##")) {
        CRefLoginPopUp page;
        FillRow(TypeOf<CRefLoginPopUp>(), &page, row, "RefLoginPopUp", 0);
        text += (text.empty() ? "" : "##") + row;
        if (page.EndDate > now) continue;
        // A page that ended 30 days ago moves by 56 days, so it ends 26 days from now.
        const TimeSpan delay{((now - page.EndDate).ticks / cycle + 1) * cycle};
        for (const DateTime date : {page.EndDate, page.StartDate}) {  // the last dates of the row
            const std::string dateText = date.ToText();
            text.replace(text.rfind(dateText), dateText.size(), (date + delay).ToText());
        }
    }
    news = std::move(text);
}

}  // namespace Practice
