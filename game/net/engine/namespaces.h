// The namespaces of the network code, the messages and the tables. All other code uses their names without them.
#pragma once

namespace NORQ::Engine::NetClient {}
namespace NORQ::Engine::NetworkCommon {}
namespace NORQ::Engine::Utility {}
namespace NORQ::ReferenceTable {}
namespace Quelto::Protocol {}
namespace Quelto::Shared {}

using namespace NORQ::Engine::NetClient;
using namespace NORQ::Engine::NetworkCommon;
using namespace NORQ::Engine::Utility;
using namespace NORQ::ReferenceTable;
using namespace Quelto::Protocol;
using namespace Quelto::Shared;
