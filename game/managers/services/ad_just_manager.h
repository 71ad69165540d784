// Reports to the attribution service: purchases, and players who come back after a day or a week.
#pragma once
#include <string>

#include "core/datetime.h"
#include "world/component.h"

class AdJustManager : public Component {
public:
    static Ref<AdJustManager> Instance();  // null if the scene has none
    void AJRevenue(double price, const std::string& productID);
    void AJDayOne(DateTime accountCreationTime);  // sent once per installation, like AJDaySeven
    void AJDaySeven(DateTime accountCreationTime);

protected:
    void OnWake() override;
};
