// How an OLEClient that ⎕WC makes finds its object: by ClassID, or else by ClassName.
#pragma once

#include "com/component.h"
#include "gui/objects/object.h"

namespace zalvor {

com_object ole_bind_client(object_number client); // DOMAIN or LIMIT ERROR tells what is missing

} // namespace zalvor
