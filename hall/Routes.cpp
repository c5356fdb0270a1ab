#include "hall/Routes.h"

#include <boost/json/serialize.hpp>

namespace hall {

Reply reply(const boost::json::value& body) {
    Reply answer;
    answer.body = boost::json::serialize(body);
    return answer;
}

Reply refuse(int status) {
    Reply answer;
    answer.status = status;
    return answer;
}

} // namespace hall
