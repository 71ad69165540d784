// Tells the attribution service of purchases, and of players who stay.
#pragma once
#include <string>

#include "core/datetime.h"
#include "world/component.h"

class AdJustManager : public Component {
public:
    static Ref<AdJustManager> Instance();  // none where the scene holds none
    void AJRevenue(double price, const std::string& productID);
    void AJDayOne(DateTime accountCreationTime);  // once an installation, like the next one
    void AJDaySeven(DateTime accountCreationTime);

protected:
    void OnWake() override;
};
