#include "tests/packages.h"
#include "tests/visits/mixture.h"
#include "tests/visits/visit.h"

#include "sample/applications/address_book/address_book.h"
#include "sample/applications/kinds/kinds.h"
#include "sample/applications/letter/letter.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/stock/stock.h"
#include "sample/applications/workshop/workshop.h"

using namespace sample;

namespace visits {

class StockWithDriver : public Stock
{
public:
    StockWithDriver() { NeedPackage("libsqliteodbc"); }
};

const bool kAreAdded = AddVisits<AddressBook>("control", "AddressBook", 10) &&
                       AddVisits<Kinds>("control", "Kinds", 10) && AddVisits<Letter>("control", "Letter", 10) &&
                       AddVisits<Office>("control", "Office", 10) && AddVisits<OrderDesk>("control", "OrderDesk", 10) &&
                       AddVisits<Planner>("control", "Planner", 10) && AddVisits<Showroom>("control", "Showroom", 10) &&
                       AddVisits<StockWithDriver>("control", "Stock", 10) &&
                       AddVisits<Workshop>("control", "Workshop", 10) && AddVisits<Mixture>("control", "Mixture", 60);

} // namespace visits
