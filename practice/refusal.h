// An error code that converts to an answer of any type. The answer's other fields keep their default values.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/net/protocol/error_codes.h"

namespace Practice {

struct Refusal {
    EErrorCode code;
    template <class Answer>
    requires requires(Answer answer) { answer.Result; } || requires(Answer answer) {
        answer.ErrorCode;
    }
    operator Answer() const {
        Answer answer;
        if constexpr (requires { answer.Result; })
            answer.Result = code;
        else
            answer.ErrorCode = code;
        return answer;
    }
};

}  // namespace Practice
