// Converts to an answer of any type, in which only the error code is set.
#pragma once
#include "game/net/protocol/enums.h"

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
