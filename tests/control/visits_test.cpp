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

const bool kAreAdded = AddVisits<AddressBook>("control", "AddressBook", 20) &&
                       AddVisits<Kinds>("control", "Kinds", 20) && AddVisits<Letter>("control", "Letter", 20) &&
                       AddVisits<Office>("control", "Office", 20) && AddVisits<OrderDesk>("control", "OrderDesk", 20) &&
                       AddVisits<Planner>("control", "Planner", 20) && AddVisits<Showroom>("control", "Showroom", 20) &&
                       AddVisits<Stock>("control", "Stock", 20) && AddVisits<Workshop>("control", "Workshop", 20) &&
                       AddVisits<Mixture>("control", "Mixture", 60);

} // namespace visits
